/*
 * Checks that the splitter cuts loud sound in its quiet moments, keeps times and samples in step,
 * and drops the silent tail.
 */
import { expect, test } from 'vitest';
import { createSplitter, SAMPLE_RATE } from './stretches.ts';

/** Sound of the given loudness for each tenth of a second. */
const sound = (levels: readonly number[]): Buffer => {
  const tenth = SAMPLE_RATE / 10;
  const samples = new Int16Array(levels.length * tenth);
  for (let at = 0; at < samples.length; at += 1)
    samples[at] = (levels[Math.floor(at / tenth)] ?? 0) * 20_000 * Math.sin(at / 5);
  return Buffer.from(samples.buffer);
};

test('cuts in pauses whatever the chunks, covers all that is said, and leaves silence out', () => {
  const spoken = Array.from({ length: 60 }, (_, tenth) => ([18, 19, 41, 42].includes(tenth) ? 0.01 : 1));
  const all = sound([...spoken, ...Array<number>(60).fill(0)]);
  const splitter = createSplitter({ minSec: 1, maxSec: 3 });
  const stretches = [];
  // 9999 is odd, so chunk borders also fall inside 16-bit samples, which must be joined again
  // before they are read.
  for (let at = 0; at < all.length; at += 9999) stretches.push(...splitter.take(all.subarray(at, at + 9999)));
  stretches.push(...splitter.end());
  // In tenths of a second. The last cut is at 61 rather than 60: the first pause of pure silence
  // starts at 6.0 s, and its middle is 0.12 s later.
  expect(
    stretches.map(({ startSec, endSec }) => [startSec, endSec].map((sec) => Math.round(sec * 10))),
  ).toEqual([
    [0, 19],
    [19, 42],
    [42, 61],
  ]);
  for (const { startSec, endSec, samples } of stretches)
    expect(samples.length / 32000).toBeCloseTo(endSec - startSec);
});
