// How well the engine hears: wrong words, the edges of words, speakers, and words cut out of an export.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import { transcribe } from '../../engine/speech/transcribe.ts';
import { findVoices } from '../../engine/voices/findVoices.ts';
import { createVoicePrints } from '../../engine/voices/voicePrints.ts';
import { cutSpans } from '../../shared/cuts/cutHoles.ts';
import { setCut } from '../../shared/cuts/wordEdits.ts';
import type { TranscriptWord } from '../../shared/records/words.ts';
import { EMPTY_EDITS } from '../../shared/records/words.ts';
import { plainWord } from '../../shared/speech/sentences.ts';
import { exportPasses } from '../drivers/passes/exportPasses.ts';
import { renderJobOf } from '../drivers/records/renderJobOf.ts';
import { wordErrorRate } from '../drivers/wordErrorRate.ts';
import { INTERVIEW } from '../fixtures/interview.ts';
import {
  hiss,
  inARow,
  music,
  quickTurns,
  RATE,
  studioPrompts,
  withBackground,
  writeSound,
} from '../fixtures/realVoices.ts';
import { speak } from '../fixtures/speak.ts';
import { timedWords } from '../fixtures/timedWords.ts';

/**
 * The controller is not kept, so nothing can abort this signal and every pass runs to its end.
 */
const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: '/nowhere', signal, timer: createPassTimer('speed') });
/**
 * Holds the sounds, the film and its export until the last line removes it.
 */
const folder = mkdtempSync(join(tmpdir(), 'lumvex-speed-'));

const percent = (share: number): string => `${(share * 100).toFixed(1)} %`;
const textOf = (words: readonly { text: string }[]): string => words.map(({ text }) => text).join(' ');

/**
 * Hears the whole file, from 0 to the length that the probe reports, on the audio stream that the
 * probe found. A file without sound throws here.
 */
async function hearFile(path: string): Promise<TranscriptWord[]> {
  const { audio, durationSec } = await ffmpeg.probe(path);
  const sound = { path, stream: audio!.index, span: { start: 0, end: durationSec } };
  return transcribe(sound, { ffmpeg, signal, threads: 3, workFolder: folder, fillers: true });
}
/**
 * Each call overwrites the same sound.wav, so calls must wait for one another. The file keeps the
 * samples of the latest call, and the film further down is built on that.
 */
const hear = async (samples: Float32Array) =>
  hearFile((await writeSound(join(folder, 'sound.wav'), samples)).path);

/** The share of words with the wrong speaker, when each label stands for the person it mostly has, and only one does. */
function wrongSpeakers(truth: readonly TranscriptWord[], heard: readonly TranscriptWord[]): number {
  // Words are paired by position, so heard must hold the same words in the same order as truth.
  let pairs = truth.map(({ speaker }, at) => ({ person: speaker, label: heard[at]!.speaker }));
  const countOf = ({ person, label }: (typeof pairs)[number]): number =>
    pairs.filter((pair) => pair.person === person && pair.label === label).length;
  let right = 0;
  // Takes the commonest pair of person and label, counts its words as right, then drops all other
  // words of that person or that label. Example: persons A A A B B with labels 1 1 2 2 2. A with 1
  // scores 2 and removes the third A, then B with 2 scores 2, so 4 of 5 are right and the share is
  // 20 %. Each round removes at least the chosen pair, so the loop ends.
  while (pairs.length > 0) {
    const best = pairs.reduce((a, b) => (countOf(b) > countOf(a) ? b : a));
    right += countOf(best);
    pairs = pairs.filter(({ person, label }) => person !== best.person && label !== best.label);
  }
  return 1 - right / truth.length;
}

const prompts = await studioPrompts(40);
const studio = inARow(
  prompts.map(({ samples }) => samples),
  0.5,
).samples;
/**
 * Takes the 40 s from second 10 to second 50 of each tune, and joins them without a gap.
 */
const tunes = inARow(
  (await music()).map((tune) => tune.subarray(10 * RATE, 50 * RATE)),
  0,
).samples;
for (const [name, samples, limit] of [
  ['studio voice', studio, 5],
  ['with hiss 10 dB below', withBackground(studio, hiss(60), 10), 10],
  ['with music 10 dB below', withBackground(studio, tunes, 10), 10],
] as const)
  console.log(
    `${name}: ${percent(wordErrorRate(textOf(prompts), textOf(await hear(samples))))} wrong (limit ${limit} %)`,
  );
// Nobody speaks in this sound, so each word counted is one that the engine made up.
console.log(
  `music, hiss and silence alone: ${(await hear(inARow([tunes, hiss(20)], 5).samples)).length} words`,
);

/**
 * Has to finish before the next line, which reads the speech.wav that it leaves in the folder.
 */
const truth = await timedWords(await speak(INTERVIEW, 'rms', folder), 'rms');
const heard = await hearFile(join(folder, 'speech.wav'));
/**
 * A true word finds its partner by its plain form and a start less than half a second away, and
 * then adds two errors, one for each edge. A word without a partner adds none: it shows in the
 * word error rate, not in the share of edges.
 */
const errors = truth
  .flatMap(({ text, start, end }) => {
    const same = heard.find(
      (word) => plainWord(word.text) === plainWord(text) && Math.abs(word.start - start) < 0.5,
    );
    return same ? [Math.abs(same.start - start), Math.abs(same.end - end)] : [];
  })
  .sort((a, b) => a - b);
console.log(
  `flite: ${percent(wordErrorRate(INTERVIEW.join(' '), textOf(heard)))} wrong (limit 3 %), ` +
    `${percent(errors.filter((error) => error <= 0.04).length / errors.length)} of the edges within 40 ms (at least 90 %), ` +
    `median ${(errors[errors.length >> 1]! * 1000).toFixed(0)} ms`,
);

for (const speakers of [['en'], ['en', 'it'], ['fr', 'ru'], ['en', 'fr', 'it', 'ru']] as const) {
  // The same voice prints serve both searches below, so the two figures differ only by whether the
  // number of speakers is told.
  const { samples, words } = await quickTurns(speakers, 48);
  const prints = createVoicePrints({ start: 0, end: samples.length / RATE });
  prints.take(samples);
  const [free, told] = [undefined, { min: speakers.length, max: speakers.length }].map((count) =>
    percent(wrongSpeakers(words, findVoices(words, prints, 0, count))),
  );
  console.log(
    `quick turns of ${speakers.join(', ')}: wrong speaker for ${free}, ${told} when their number is told (limit 20 %)`,
  );
}

/**
 * This must stay the last hearing before the film is made: it leaves exactly these 90 s in
 * sound.wav, which becomes the film's sound. That way the times in said also hold for the film.
 */
const said = await hear(studio.subarray(0, 90 * RATE));
const input = join(folder, 'film.mp4');
/**
 * The colour picture has no end of its own; -shortest stops the film with the sound.
 */
const picture = ['-f', 'lavfi', '-i', 'color=s=90x160:r=10', '-i', join(folder, 'sound.wav'), '-shortest'];
execFileSync('ffmpeg', ['-v', 'error', ...picture, '-preset', 'ultrafast', input]);
// Words of some weight: a small one, the recogniser would fill in from the sense of the sentence.
const cut = said.filter(
  ({ text }, at) => at % 6 === 3 && at < said.length - 1 && plainWord(text).length >= 4,
);
/**
 * The cut words are left out of words, while the spans to remove are worked out from the full
 * transcript, where those words still have their times.
 */
const job = renderJobOf({
  ...{ input, outputDir: folder, reframe: false, tighten: 'off', resolution: '720p' },
  words: said.filter((word) => !cut.includes(word)),
  cutSpans: [...cutSpans(said, setCut(EMPTY_EDITS, cut, true))],
});
const holes = job.cutSpans!;
const after = await hearFile((await exportPasses(job)).output);
/**
 * Turns a time in the film into one in the export by taking off the part of each hole that lies
 * before it. With one hole from 10 to 11, 9 stays 9, 10.5 becomes 10 and 12 becomes 11. Holes that
 * overlapped would be taken off twice.
 */
const outputSec = (sec: number): number =>
  sec - holes.reduce((sum, { start, end }) => sum + Math.max(0, Math.min(sec, end) - start), 0);
/**
 * The same plain word must overlap the expected place in the export, give or take 0.1 s. For a
 * word that was cut out completely, both ends fall on the seam, so only a word right at the seam
 * counts.
 */
const isHeard = ({ text, start, end }: TranscriptWord): boolean =>
  after.some(
    (word) =>
      plainWord(word.text) === plainWord(text) &&
      word.start < outputSec(end) + 0.1 &&
      word.end > outputSec(start) - 0.1,
  );
/**
 * Both neighbours exist, because the earliest cut is at index 3 and the last word is left alone.
 * Cuts lie at least six words apart, so no neighbour is itself cut or counted twice. The look-up
 * by indexOf works because cut holds the very objects of said.
 */
const neighbours = cut.flatMap((word) => [-1, 1].map((side) => said[said.indexOf(word) + side]!));
console.log(
  `${cut.length} words cut and exported: ${cut.filter(isHeard).length} still heard, ` +
    `${neighbours.filter(isHeard).length} of ${neighbours.length} neighbours heard whole`,
);
rmSync(folder, { recursive: true });
