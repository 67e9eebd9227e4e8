/*
 * Checks the timeline's arithmetic, its queue and its stored facts without running ffmpeg or
 * ffprobe: stub tools record or answer the calls. The two sound folds get made-up samples whose
 * results can be worked out by hand.
 */
import { expect, it } from 'vitest';
import { RmsDbStream } from '../../../shared/caption/rmsDbStream.ts';
import type { FilmstripTier } from '../../../shared/records/media.ts';
import { scratchFolder } from '../../../tests/drivers/scratchFolder.ts';
import type { MediaTools } from '../tools/mediaTools.ts';
import { chunkPlan } from './chunkPlan.ts';
import { PeakStream } from './peakStream.ts';
import { createSourceMeta } from './sourceMeta.ts';
import { tileSizeFor } from './tileSize.ts';
import { createTimelineTools } from './timelineTools.ts';

// A coarse sheet spans 384 s, so sheet 2 starts at 768 and has 232 s left, which makes 58 tiles of
// 4 s; sheet 3 would start at 1152, past the end. A source of 0.1 s still gets one tile, one of 0
// s gets no sheet.
it.each<[FilmstripTier, number, number, object | null]>([
  ['coarse', 2, 1000, { startSec: 768, lenSec: 232, count: 58, intervalSec: 4 }],
  ['coarse', 3, 1000, null],
  ['fine', 41, 1000, { startSec: 984, lenSec: 16, count: 64 }],
  ['fine', 42, 1000, null],
  ['mid', 0, 96, { count: 96 }],
  ['coarse', 0, 0.1, { lenSec: 0.1, count: 1 }],
  ['coarse', 0, 0, null],
])('plans %s sheet %i of %i s', (tier, chunk, sec, plan) => {
  if (plan) expect(chunkPlan(tier, chunk, sec)).toMatchObject(plan);
  else expect(chunkPlan(tier, chunk, sec)).toBeNull();
});

// Pixels of 4:3 widen 1440 to 1920, and a quarter turn swaps the sides: 72 × 1080 / 1920 is 40.5,
// made even as 40. The last row would need tiles 512 wide; 96 of them must fit in 16384 pixels, so
// the width stops at 170 and the height shrinks to 24.
it.each([
  [1920, 1080, '1:1', 0, 128, 72],
  [1920, 1080, undefined, -90, 40, 72],
  [1080, 1920, '0:1', 180, 40, 72],
  [1440, 1080, ' 4:3 ', 0, 128, 72],
  [0, 0, 'N/A', 0, 128, 72],
  [7680, 1080, '1:1', 0, 170, 24],
])('shows a picture of %i × %i, pixels %s, turned by %i, in tiles of %i × %i', (...row) => {
  const [width, height, sampleAspect, rotation, tileW, tileH] = row;
  expect(tileSizeFor({ width, height, sampleAspect, rotation })).toEqual({ tileW, tileH });
});

it('gives its two places to the most urgent, in the order asked, and none after the end', async () => {
  const started: string[] = [];
  const tools: MediaTools = {
    run: async (_, args, { signal } = {}) => {
      signal?.throwIfAborted();
      started.push(args[0]!);
      return { output: '', errors: '' };
    },
  };
  const timeline = createTimelineTools(tools);
  let free = () => {};
  const busy = new Promise<void>((resolve) => {
    free = resolve;
  });
  // These two take both places, so the five tasks below have to queue until free is called.
  const held = [0, 1].map(() => timeline.inSlot(2, () => busy));
  const waiting = (['fine 1:2', 'fine 2:2', 'coarse 1:0', 'mid:1', 'coarse 2:0'] as const).map((name) =>
    timeline.inSlot(Number(name.split(':')[1]), () => timeline.runFfmpeg([name.split(':')[0]!])),
  );
  expect(started).toEqual([]);
  free();
  await Promise.all([...held, ...waiting]);
  // Priority 0 goes first, then 1, then 2; equal priorities keep the order in which they were
  // asked.
  expect(started).toEqual(['coarse 1', 'coarse 2', 'mid', 'fine 1', 'fine 2']);

  // A place is still given after this, but the run gets an aborted signal and the stub throws its
  // reason.
  timeline.killTimelineFfmpeg();
  await expect(timeline.inSlot(0, () => timeline.runFfmpeg(['late']))).rejects.toThrow('the app is quitting');
});

/** Feeds bytes in pieces of a size that no sample has. */
function fold<Stream extends { push(chunk: Buffer): void; end(): Float32Array }>(
  stream: Stream,
  samples: Float32Array | Int16Array,
) {
  const bytes = Buffer.from(samples.buffer);
  for (let at = 0; at < bytes.length; at += 7) stream.push(bytes.subarray(at, at + 7));
  return [...stream.end()];
}

it('keeps the loudest of each 128 samples, however they arrive', () => {
  const samples = Float32Array.from({ length: 300 }, (_, index) => (index === 100 ? -0.5 : index / 1000));
  samples[200] = Number.NaN;
  // Bucket one holds the -0.5, taken as 0.5. Bucket two ends at sample 255 and passes over the
  // NaN, since no comparison with it is true. The last 44 samples form a short bucket that end()
  // adds.
  const peaks = [0.5, 0.255, 0.299].map(Math.fround);
  expect(fold(new PeakStream(), samples)).toEqual(peaks);
  const whole = new PeakStream();
  whole.push(Buffer.from(samples.buffer));
  expect([...whole.end()]).toEqual(peaks);
});

it('tells the loudness of each 10 ms in decibels', () => {
  const samples = Int16Array.from({ length: 400 }, (_, index) =>
    index < 160 ? 0 : index % 2 ? 32767 : -32768,
  );
  const [silence, ...loud] = fold(new RmsDbStream(), samples);
  // Silence counts as one step of 32768: 20 × log10(1 / 32768) is about -90.309.
  expect(silence).toBeCloseTo(-90.309, 3);
  // The remaining 240 samples make one full bin and one half bin. Adding 0 turns a rounded -0 into
  // 0, which toEqual tells apart.
  expect(loud.map((db) => Math.round(db * 100) / 100 + 0)).toEqual([0, 0]);
});

it('asks a file again whose length could not be read in time', async () => {
  let isSlow = true;
  const tools: MediaTools = {
    async run(_, args) {
      const packets = args.some((arg) => arg.startsWith('packet='));
      if (packets && isSlow) throw new Error('ffprobe took longer than 10000 ms');
      const output = packets ? '0.0\n12.5' : '{"streams":[{"codec_type":"video"}],"format":{}}';
      return { output, errors: '' };
    },
  };
  const folder = scratchFolder();
  // Each call builds a new reader on the same folder, so only the stored file can carry over from
  // one to the next.
  const lengthOf = async () => (await createSourceMeta(tools, folder)('key', '/talk.webm'))?.durationSec;
  expect(await lengthOf()).toBe(0);
  isSlow = false;
  expect(await lengthOf()).toBe(12.5);
});
