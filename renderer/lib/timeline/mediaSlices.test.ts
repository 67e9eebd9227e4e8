/*
 * Checks that joining spans into fewer slices never moves a picture visibly.
 */
import { expect, it } from 'vitest';
import { mediaSlices } from './mediaSlices.ts';

// Of every 30 seconds, half a second is cut.
const spans = Array.from({ length: 500 }, (_, i) => ({ at: i * 29.5, start: i * 30, end: i * 30 + 29.5 }));

// At 0.1 pixels a second a hole is 0.05 pixels, so about ten spans share a slice before the drift
// reaches half a pixel.
it.each([
  ['too small to see', 0.1, 60],
  ['wide enough to see', 2, 500],
])('shows each span within half a pixel of its place when the holes are %s', (_, pxPerSec, mostSlices) => {
  const slices = mediaSlices(spans, { pxPerSec, offsetSec: 0 }, 15_000 * pxPerSec);
  expect(slices.length).toBeLessThanOrEqual(mostSlices);
  for (const { at, start } of spans) {
    const { leftPx, fromSec } = slices.findLast((slice) => slice.fromSec <= start)!;
    expect(Math.abs(leftPx + (start - fromSec - at) * pxPerSec)).toBeLessThan(0.501);
  }
});
