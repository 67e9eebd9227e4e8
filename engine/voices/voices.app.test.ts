/*
 * Checks `findVoices` on sound whose speakers are known beforehand. Spoken sentences are joined
 * into one AAC file, read back through `readSound` into voice prints, and the speaker found for
 * each word is compared with the one who said it. A second test skips the file and feeds recorded
 * samples straight into the prints. The first needs an `ffmpeg` command on the path.
 */
import { execFile } from 'node:child_process';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { quickTurns, RATE } from '../../tests/fixtures/realVoices.ts';
import { speak, type Voice } from '../../tests/fixtures/speak.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';
import { readSound } from '../speech/readSound.ts';
import { findVoices } from './findVoices.ts';
import { createVoicePrints } from './voicePrints.ts';

const run = promisify(execFile);

const TALK = [
  'What was the biggest mistake you ever made?',
  'I hired forty people in three months.',
  'And what did you do when the money was gone?',
  'We sat down in the kitchen and wrote a long list.',
  'So how did you get out of it in the end?',
  'I called every single customer and asked them what they needed.',
];

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tessary-voices-'));
});
afterAll(() => rm(folder, { recursive: true }));

/** The talk with its sentences said in turn by these voices, and a word for each second of a sentence. */
async function talkOf(voices: readonly Voice[]) {
  const files: string[] = [];
  const words: { text: string; start: number; end: number }[] = [];
  let at = 0;
  for (const [index, sentence] of TALK.entries()) {
    const part = join(folder, `${voices.join()}-${index}`);
    // `mkdir` fails on a folder that exists, so the name holds both the voices and the sentence's
    // index.
    await mkdir(part);
    const [said] = await speak([sentence], voices[index % voices.length]!, part);
    // A sentence from 0.3 to 2.5 s gives words at 0.3–1.3, 1.3–2.3 and 2.3–2.5. Their text is the
    // sentence's index, by which the test later finds the expected speaker.
    for (let start = said!.start; start < said!.end; start += 1)
      words.push({ text: `${index}`, start: at + start, end: at + Math.min(said!.end, start + 1) });
    files.push(join(part, 'speech.wav'));
    // Counts as much silence behind a sentence as before it: one from 0.2 to 2.2 s moves the next
    // by 2.4 s.
    at += said!.end + said!.start;
  }
  const path = join(folder, `${voices.join()}.m4a`);
  const inputs = files.flatMap((file) => ['-i', file]);
  const joined = ['-filter_complex', `concat=n=${files.length}:v=0:a=1`];
  await run('ffmpeg', ['-v', 'error', ...inputs, ...joined, '-c:a', 'aac', '-b:a', '64k', path]);
  return { path, words, endSec: at };
}

// The last list gives the expected speaker of each sentence, numbered in order of first
// appearance. In the last row two voices talk, but a maximum of one must win.
test.each([
  [['rms'], undefined, [0, 0, 0, 0, 0, 0]],
  [['rms', 'slt'], undefined, [0, 1, 0, 1, 0, 1]],
  [['awb', 'rms', 'slt'], undefined, [0, 1, 2, 0, 1, 2]],
  [['awb', 'rms'], { min: 1, max: 1 }, [0, 0, 0, 0, 0, 0]],
] as const)('tells the voices %j apart', async (voices, count, speakers) => {
  const { path, words, endSec } = await talkOf(voices);
  const { signal } = new AbortController();
  const timer = createPassTimer('voices');
  const ffmpeg = createFfmpeg({ engineHome: '/nowhere', signal, timer });
  const span = { start: 0, end: endSec };
  const prints = createVoicePrints(span);
  await readSound({ path, stream: 0, span }, ffmpeg, signal, prints.take);
  const heard = findVoices(words, prints, 0, count);
  expect(heard.map(({ speaker }) => speaker)).toEqual(words.map(({ text }) => speakers[Number(text)]));
});

test('follows real voices through quick turns, and keeps to the number of people that it is told', async () => {
  const { samples, words } = await quickTurns(['en', 'it'], 24);
  const prints = createVoicePrints({ start: 0, end: samples.length / RATE });
  prints.take(samples);
  const heard = findVoices(words, prints, 0);
  // Numbers are compared as they are, so the right grouping under swapped numbers would fail too.
  expect(
    heard.filter(({ speaker }, at) => speaker !== words[at]!.speaker).length / words.length,
  ).toBeLessThan(0.1);

  const three = findVoices(words, prints, 0, { min: 3, max: 4 });
  expect(new Set(three.map(({ speaker }) => speaker)).size).toBe(3);
  // A single word cannot be shared by two speakers, so here the minimum gives way.
  expect(findVoices(words.slice(0, 1), prints, 0, { min: 2, max: 2 })).toMatchObject([
    { speaker: 0, speakerConf: 0.5 },
  ]);
});
