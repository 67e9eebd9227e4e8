import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { spokenFootage } from '../../tests/fixtures/spokenFootage.ts';
import { createFfmpeg } from '../ffmpeg/ffmpeg.ts';
import { createPassTimer } from '../protocol/passTimer.ts';
import { transcribe } from './transcribe.ts';

const workFolder = mkdtempSync(join(tmpdir(), 'engine-speech-'));
afterAll(() => rmSync(workFolder, { recursive: true }));

const signal = new AbortController().signal;
const ffmpeg = createFfmpeg({ engineHome: '/nowhere', signal, timer: createPassTimer('test') });

test('hears only the wanted part, at its place in the file, and nothing in silence', async () => {
  const film = { width: 320, height: 180, frameRate: 5 };
  const sentences = ['We had money in the bank.', 'Nobody knew what to do on Monday morning.'];
  const { path, durationSec, speech } = await spokenFootage({ ...film, sentences });
  const { start, end } = speech[1]!;
  const options = { ffmpeg, signal, threads: 2, workFolder };
  const words = await transcribe(
    { path, stream: 1, span: { start: start - 0.2, end: durationSec } },
    options,
  );
  expect(words.map(({ text }) => text).join(' ')).toBe(sentences[1]);
  expect(words[0]!.start).toBeCloseTo(start, 0);
  expect(Math.abs(words.at(-1)!.end - end)).toBeLessThan(0.3);

  const mute = await spokenFootage({ ...film, seconds: 2 });
  expect(await transcribe({ path: mute.path, stream: 1, span: { start: 0, end: 2 } }, options)).toEqual([]);
  expect(readdirSync(workFolder)).toEqual([]);
});
