/*
 * Runs the whole way from a sound file to timed words, with the real programs except where one is
 * replaced by a failing one. The first test builds a recording of real voices and noises and looks
 * at text, streaming and leftovers. The other two share one spoken sentence and its true word
 * times, made once before all tests, and measure how near the words' edges come with and without
 * the aligner.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { wordErrorRate } from '../../tests/drivers/wordErrorRate.ts';
import { hiss, inARow, music, RATE, studioPrompts, writeSound } from '../../tests/fixtures/realVoices.ts';
import { speak } from '../../tests/fixtures/speak.ts';
import { timedWords } from '../../tests/fixtures/timedWords.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';
import { type Sound, transcribe } from './transcribe.ts';

const folder = mkdtempSync(join(tmpdir(), 'engine speech-'));
/**
 * Apart from the sound files, which go straight into the outer folder: so whatever is left in here
 * was left by transcribe.
 */
const workFolder = join(folder, 'work');
mkdirSync(workFolder);
afterAll(() => rmSync(folder, { recursive: true }));

const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: '/nowhere', signal, timer: createPassTimer('test') });
const options = { ffmpeg, signal, threads: 2, workFolder };
const textOf = (words: readonly { text: string }[]): string => words.map(({ text }) => text).join(' ');

const SAID = 'We had money in the bank, um, and no plan for any of them.';
let spoken: Sound;
let truth: TranscriptWord[];
beforeAll(async () => {
  const sentences = await speak([SAID], 'rms', folder);
  spoken = { path: join(folder, 'speech.wav'), stream: 0, span: { start: 0, end: sentences[0]!.end } };
  truth = await timedWords(sentences, 'rms');
});

/** How far the edges of the words lie from the true ones, the nearest first. */
const errorsOf = (words: readonly TranscriptWord[]): number[] =>
  words
    .flatMap(({ start, end }, at) => [Math.abs(start - truth[at]!.start), Math.abs(end - truth[at]!.end)])
    .sort((a, b) => a - b);

test('hears a real voice in the wanted part, as it comes, and nothing in music, hiss or silence', async () => {
  const [before, first, second] = await studioPrompts(3);
  // Ten seconds of music, then hiss, then three seconds of pure zeros. In the row below they take
  // places 2 to 4, between the prompts at 1 and 5.
  const noises = [(await music())[0]!.subarray(20 * RATE, 30 * RATE), hiss(3), new Float32Array(3 * RATE)];
  const { samples, starts } = inARow([before!.samples, first!.samples, ...noises, second!.samples], 2);
  const whole = await writeSound(join(folder, 'real.wav'), samples);
  const streamed: string[] = [];
  // The wanted part begins a second before the first prompt, so the words of the prompt before it
  // would count as errors.
  const words = await transcribe(
    { ...whole, span: { ...whole.span, start: starts[1]! - 1 } },
    { ...options, threads: 1, onProgress: (_, transcript) => streamed.push(textOf(transcript())) },
  );
  expect(wordErrorRate(`${first!.text} ${second!.text}`, textOf(words))).toBeLessThan(0.1);
  expect(textOf(words)).toMatch(/^[A-Z].*\. [A-Z].*\.$/);
  // With 0 digits, toBeCloseTo allows just under half a second.
  expect(words[0]!.start).toBeCloseTo(starts[1]!, 0);
  // Any word that even partly overlaps the noises counts; the last tenth of a second is spared for
  // a second prompt that is heard slightly early.
  expect(words.filter(({ start, end }) => end > starts[2]! && start < starts[5]! - 0.1)).toEqual([]);
  // Some progress call must have shown exactly the first prompt's words, before the second prompt
  // was added.
  expect(streamed).toContain(textOf(words.filter(({ end }) => end < starts[2]!)));
  // The folder that transcribe makes for its lanes has to be gone once it returns.
  expect(readdirSync(workFolder)).toEqual([]);
});

test('every word has its own edges, a filler too', async () => {
  const words = await transcribe(spoken, { ...options, fillers: true });
  // errorsOf pairs words with the truth by position, so the edges mean something only if no word
  // is missing or extra.
  expect(wordErrorRate(SAID, textOf(words))).toBe(0);
  // Fourteen words have 28 edges, and index 22 is the 23rd nearest: four fifths must lie within 40
  // ms, while the worst few may be further off.
  expect(errorsOf(words)[Math.floor(words.length * 2 * 0.8)]).toBeLessThan(0.04);
});

test('without the aligner the words still come, at rough times, and the log says so', async () => {
  const broken = join(folder, 'bin');
  mkdirSync(broken);
  // Found first in PATH under the aligner's name, this exits with a failure at once.
  symlinkSync('/bin/false', join(broken, 'pocketsphinx_batch'));
  vi.stubEnv('PATH', `${broken}:${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  const log = vi.fn();
  const words = await transcribe(spoken, { ...options, log });
  // One wrong word in fourteen, such as a lost "um", gives 0.07 and passes; two give 0.14 and
  // fail.
  expect(wordErrorRate(SAID, textOf(words))).toBeLessThan(0.1);
  expect(words[0]!.start).toBeCloseTo(truth[0]!.start, 0);
  expect(words.at(-1)!.end).toBeCloseTo(truth.at(-1)!.end, 0);
  expect(log.mock.calls).toEqual([[expect.stringContaining("from the sound's energy")]]);
});
