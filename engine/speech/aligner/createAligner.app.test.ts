import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { speak } from '../../../tests/fixtures/speak.ts';
import { WINDOW } from '../chunks/chunk.ts';
import { createAligner } from './createAligner.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-aligner-'));
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['Ten people came to the first meeting.', '10 people came to the first meeting.', 7],
  ['We had no plan for any of them.', '10. We had no plan for any of them.', 8],
  ['We had no plan for any of them.', '100% We had no plan for any of them.', 8],
])('"%s", heard as "%s", has %i words', async (said, heard, count) => {
  await speak([said], 'rms', folder);
  const pcm = new Int16Array(new Uint8Array(readFileSync(join(folder, 'speech.wav')).subarray(44)).buffer);
  const windows = Array.from({ length: Math.floor(pcm.length / WINDOW) }, (_, at) => {
    const samples = Float32Array.from(pcm.subarray(at * WINDOW, (at + 1) * WINDOW), (value) => value / 32768);
    return { samples, power: samples.reduce((sum, value) => sum + value ** 2, 0) / WINDOW, speech: 1 };
  });
  const align = createAligner(new AbortController().signal);
  const { words } = await align({ startSec: 0, windows }, heard.split(' '), folder);
  expect(words.map(({ text }) => text)).toEqual(heard.split(' ').slice(-count));
});
