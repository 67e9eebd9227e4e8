import { existsSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { clamp } from '../../../shared/general/clamp.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import { spawnBound } from '../../protocol/spawnBound.ts';
import { type Chunk, endOf, samplesOf } from '../chunks/chunk.ts';
import { type Dictionary, parseDictionary, pronounce } from './pronounce.ts';

export interface Alignment {
  /** The given words, in seconds of the file; without a number at their beginning that nobody said. */
  words: TranscriptWord[];
  /** What sounds like "um" or "uh" between them. */
  fillers: TranscriptWord[];
}

/** Finds when each word of a chunk is said, or throws. `folder` is its own while it works. */
type Aligner = (chunk: Chunk, words: readonly string[], folder: string) => Promise<Alignment>;

/** The aligner works, but these are not the words of this sound. */
export class MisfitError extends Error {}

const MODEL_FOLDERS = ['/usr/share/pocketsphinx/model/en-us', '/usr/local/share/pocketsphinx/model/en-us'];
const MISSING = 'the packages pocketsphinx and pocketsphinx-en-us are not installed';
const FRAME_SEC = 0.01;
/** A frame looks at 25.6 ms, so it tells of a later moment than the one that it is named after. */
const FRAME_LAG_SEC = 0.008;
const FILLERS = { um: 'AH M', uh: 'AH' };
const FILLER_CHANCE = 0.01;

const SEARCH = [
  // With its usual narrow beams one badly heard word loses the whole chunk.
  ...['-bestpath', 'no', '-beam', '1e-120', '-wbeam', '1e-100', '-pbeam', '1e-120'],
  // Its own removal of silence would shift the times of what follows.
  ...['-remove_silence', 'no', '-backtrace', 'yes'],
];

/** The recogniser begins some chunks with "10." or "100%", and is sure of it, though nobody said a number. */
const mayBeInvented = (words: readonly string[]): boolean =>
  words.length > 1 && /^\p{Sc}?\d/u.test(words[0]!);

/**
 * The words in a row, named by their places, with room for fillers before, between and after them. A first word that
 * may be invented is passed over when the sound fits better without it.
 */
function grammarOf(words: readonly string[]): string {
  const count = words.length;
  const lines = ['FSG_BEGIN chunk', `NUM_STATES ${count + 1}`, 'START_STATE 0', `FINAL_STATE ${count}`];
  if (mayBeInvented(words)) lines.push('TRANSITION 0 1 1.0');
  for (let at = 0; at <= count; at++) {
    if (at < count) lines.push(`TRANSITION ${at} ${at + 1} 1.0 w${at}`);
    for (const filler of Object.keys(FILLERS))
      lines.push(`TRANSITION ${at} ${at} ${FILLER_CHANCE} ${filler}`);
  }
  return [...lines, 'FSG_END', ''].join('\n');
}

const dictionaryOf = (ways: readonly string[][]): string =>
  [
    ...Object.entries(FILLERS).map(([filler, phones]) => `${filler} ${phones}\n`),
    ...ways.flatMap((all, at) =>
      all.map((phones, way) => `w${at}${way > 0 ? `(${way + 1})` : ''} ${phones}\n`),
    ),
  ].join('');

function toPcm(samples: Float32Array): Int16Array {
  const pcm = new Int16Array(samples.length);
  for (let at = 0; at < pcm.length; at++) pcm[at] = clamp(Math.round(samples[at]! * 32768), -32768, 32767);
  return pcm;
}

/** What the program logs. */
function runProgram(args: readonly string[], signal: AbortSignal): Promise<string> {
  const child = spawnBound('pocketsphinx_batch', args, {
    stdio: ['ignore', 'ignore', 'pipe'],
    signal,
    killSignal: 'SIGKILL',
  });
  let log = '';
  const note = (text: unknown): void => {
    log += text;
  };
  child.stderr?.on('data', note);
  child.on('error', note);
  return new Promise((resolve, reject) =>
    child.on('close', (code) =>
      code === 0 ? resolve(log) : reject(new Error(log.trim().split('\n').at(-1))),
    ),
  );
}

/** The log has a line for each word: its name, its first and its last frame, then scores. */
function readAlignment(log: string, chunk: Chunk, written: readonly string[]): Alignment {
  const secOf = (frame: number) => Math.min(endOf(chunk), chunk.startSec + frame * FRAME_SEC + FRAME_LAG_SEC);
  const found: Alignment = { words: [], fillers: [] };
  let firstPlace: number | undefined;
  for (const [, place, filler, first, last] of log.matchAll(/^(?:w(\d+)\S*|(um|uh)) +(\d+) +(\d+) /gm)) {
    const word = {
      text: filler ?? written[Number(place)]!,
      start: secOf(Number(first)),
      end: secOf(Number(last) + 1),
    };
    (filler ? found.fillers : found.words).push(word);
    if (!filler) firstPlace ??= Number(place);
  }
  if (found.words.length !== written.length - (firstPlace ?? 0))
    throw new MisfitError('the words do not fit the sound');
  return found;
}

/** Forced alignment by pocketsphinx: the recogniser tells what is said, but not when. */
export function createAligner(signal: AbortSignal): Aligner {
  const model = MODEL_FOLDERS.find((path) => existsSync(path));
  let dictionary: Promise<Dictionary> | undefined;
  return async (chunk, words, folder) => {
    if (!model) throw new Error(MISSING);
    dictionary ??= readFile(join(model, 'cmudict-en-us.dict'), 'utf8').then(parseDictionary);
    const file = (ending: string): string => join(folder, `chunk.${ending}`);
    await writeFile(file('dict'), dictionaryOf(pronounce(words, await dictionary)));
    await writeFile(file('fsg'), grammarOf(words));
    await writeFile(file('raw'), toPcm(samplesOf(chunk)));
    await writeFile(file('list'), 'chunk\n');
    const sound = ['-ctl', file('list'), '-cepdir', folder, '-cepext', '.raw', '-adcin', 'yes'];
    const models = ['-hmm', join(model, 'en-us'), '-dict', file('dict'), '-fsg', file('fsg')];
    const log = await runProgram([...sound, ...models, ...SEARCH], signal);
    return readAlignment(log, chunk, words);
  };
}
