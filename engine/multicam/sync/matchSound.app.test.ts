/*
 * Records one talk through differently set microphones, decodes each file with ffmpeg, and checks
 * where `matchSound` puts it against the main recording. The talk and the main recording are made
 * once, before the tests, and shared by them. Each case changes only the microphone settings that
 * matter to it.
 */
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { scratchFolder } from '../../../tests/drivers/scratchFolder.ts';
import {
  type Conversation,
  conversation,
  type Microphone,
  recorded,
  recordedAt,
} from '../../../tests/fixtures/conversation.ts';
import { writeSound } from '../../../tests/fixtures/realVoices.ts';
import type { ProbedSource } from '../../compose/plan/probeSource.ts';
import { createFfmpeg } from '../../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../../protocol/passTimer.ts';
import { fileSecAt } from '../placement.ts';
import { type HeardFile, listen } from './listen.ts';
import { matchSound } from './matchSound.ts';

const folder = scratchFolder();
const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: folder, signal, timer: createPassTimer('test') });
const MAIN: Microphone = { startSec: 0, seconds: 150, driftPpm: 0, gains: [0.5, 0.5], noise: 0.003 };

/**
 * Gives each recording its own name: a `HeardFile` goes on reading its `.raw` file after `listen`
 * has ended, so a later recording must not overwrite it.
 */
let count = 0;
async function hear(talk: Conversation, microphone: Microphone): Promise<HeardFile> {
  const { path } = await writeSound(join(folder, `${count++}.wav`), recorded(talk, microphone));
  const source = { path, media: await ffmpeg.probe(path) } as ProbedSource;
  return listen(source, `${path}.raw`, { ffmpeg, signal, onSec() {} });
}

let talk: Conversation;
let main: HeardFile;
beforeAll(async () => {
  talk = await conversation(200);
  main = await hear(talk, MAIN);
});

test.each<[string, Partial<Microphone>]>([
  ['drifts', { startSec: 7.3217, driftPpm: 80 }],
  ['hears as much hiss as voice', { startSec: 30.5, gains: [0.05, 0.02], noise: 0.01, driftPpm: -50 }],
  ['is wired the other way round', { startSec: 2, gains: [-0.9, -0.2] }],
  ['runs for ten seconds', { startSec: 71.25, seconds: 10 }],
  ['shares only the last twelve seconds', { startSec: 138, seconds: 60 }],
])('a camera that %s is in step within a millisecond at both ends', async (_, change) => {
  const microphone = { ...MAIN, ...change };
  const match = matchSound(main, await hear(talk, microphone))!;
  expect(match.confidence).toBeGreaterThan(0.5);
  // Both ends of the shared stretch are checked because a missed drift grows along it: 80 ppm over
  // the 142.7 seconds from 7.3 to 150 comes to 11 ms.
  for (const sec of [microphone.startSec, Math.min(MAIN.seconds, microphone.startSec + microphone.seconds)])
    expect(Math.abs(fileSecAt(match, sec) - recordedAt(microphone, sec))).toBeLessThan(0.001);
});

// The first case begins at 155, after the main recording has ended at 150. The last shares less
// than the 4 seconds that `roughOffsets` asks for, so no offset is even tried.
test.each<[string, Partial<Microphone>]>([
  ['the same people later on', { startSec: 155, seconds: 40 }],
  ['hiss', { gains: [0, 0], startSec: 1 }],
  ['silence', { gains: [0, 0], noise: 0 }],
  ['a second of the same talk', { startSec: 20, seconds: 1 }],
])('%s matches nothing', async (_, change) => {
  expect(matchSound(main, await hear(talk, { ...MAIN, ...change }))).toBeNull();
});
