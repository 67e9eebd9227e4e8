import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { exportPasses } from '../../tests/drivers/exportPasses.ts';
import { beepsIn, makeNumberedVideo, numbersIn } from '../../tests/drivers/numberedVideo.ts';
import { renderJobOf } from '../../tests/drivers/renderJobOf.ts';

const folder = mkdtempSync(join(tmpdir(), 'cutting-'));
const source = join(folder, 'source.mp4');
beforeAll(() => makeNumberedVideo(source, { sec: 6 }));
afterAll(() => rmSync(folder, { recursive: true }));

const cutJob = (name: string, change: Partial<RenderJob>): RenderJob =>
  renderJobOf({
    ...{ input: source, outputPath: join(folder, `${name}.mp4`), resolution: '720p', tighten: 'off' },
    ...{ words: [{ text: 'Hello', start: 0, end: 0.5 }], bitrate: 'small' },
    ...change,
  });

const range = (from: number, to: number): number[] => Array.from({ length: to - from }, (_, i) => from + i);

test('a cut clip shows exactly its frames, and every beep sounds with its picture', async () => {
  const cutSpans = [
    { start: 0.5, end: 1.2 },
    { start: 2.415, end: 2.682 },
  ];
  const { output, request } = await exportPasses(cutJob('cuts', { trim: { start: 1, end: 5 }, cutSpans }));
  const frames = numbersIn(output);
  expect(request.durationSec).toBeCloseTo(3.033, 3);
  expect(frames).toEqual([...range(30, 45), ...range(66, 102), ...range(110, 150)]);
  const heard = beepsIn(output);
  expect(heard).toHaveLength(3);
  for (const sec of heard) expect(frames[Math.round(sec * 30)]! % 30, `at ${sec} s`).toBeLessThanOrEqual(1);
  expect(readdirSync(folder).sort()).toEqual(['cuts.mp4', 'source.mp4']);
});

test('pieces play in their own order', async () => {
  const pieces = [
    { start: 4, end: 5 },
    { start: 0, end: 1 },
    { start: 4.5, end: 5.5 },
  ];
  const { output } = await exportPasses(cutJob('pieces', { pieces, cutSpans: [{ start: 4.2, end: 4.4 }] }));
  expect(numbersIn(output)).toEqual([
    ...range(120, 126),
    ...range(132, 150),
    ...range(0, 30),
    ...range(135, 165),
  ]);
  expect(beepsIn(output).map((sec) => Math.round(sec * 30))).toEqual([0, 24, 69]);
});
