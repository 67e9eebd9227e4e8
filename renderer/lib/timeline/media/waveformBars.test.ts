/*
 * Hides one peak among silent buckets and searches on either side of it.
 */
import { expect, it } from 'vitest';
import { peakOverSamples, type WaveformView } from './waveformBars.ts';

// 31 and 32 meet at a block's edge; 199 ends a block that isn't full.
it.each([0, 31, 32, 100, 199])('finds a peak in bucket %d from exactly the stretches that hold it', (at) => {
  const amplitudes = Float32Array.from({ length: 200 }, (_, i) => (i === at ? 1 : 0));
  const peak = (from: number, to: number) =>
    peakOverSamples({ amplitudes, bucketSize: 1 } as WaveformView, from, to);
  expect([peak(0, 200), peak(0, at + 1), peak(at, 200), peak(0, at), peak(at + 1, 200)]).toEqual([
    1, 1, 1, 0, 0,
  ]);
});
