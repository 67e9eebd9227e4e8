/*
 * Checks the keyframe edits of one region, mostly on a frozen box with three pins. Places and
 * sizes are fractions of the frame, times are seconds. Edits return a new region, or the very same
 * one when nothing changed, which is why several checks use toBe. The lookups at the end return an
 * index or a time and leave the region out of it.
 */
import { describe, expect, test } from 'vitest';
import type { LayoutRegion } from '../../../shared/records/framing.ts';
import { regionOf } from '../../../tests/drivers/records/framingDocs.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import {
  addKeyframe,
  keyframeIndexNear,
  neighborKeyframeTime,
  removeKeyframe,
  retimeKeyframe,
  setStaticRegion,
  takeManualControl,
  upsertKeyframe,
  zoomKeyframe,
} from './keyframes.ts';

/**
 * This size leaves room for x from 0 to 0.6 and for y from 0 to 0.2.
 */
const box = { w: 0.4, h: 0.8 };
/**
 * The box moves between 1 s and 2 s and then rests until 3 s. Halfway, at 1.5 s, it is at x 0.25
 * and y 0.05, which later tests expect.
 */
const region: LayoutRegion = frozen(
  regionOf(0, 0, {
    ...box,
    keyframes: [
      { t: 1, x: 0, y: 0, ...box },
      { t: 2, x: 0.5, y: 0.1, ...box },
      { t: 3, x: 0.5, y: 0.1, ...box },
    ],
  }),
);
const times = ({ keyframes }: LayoutRegion): number[] => keyframes.map(({ t }) => t);

describe('pinning', () => {
  test.each([
    ['replaces a pin 0.04 s away', 2.04, [1, 2.04, 3]],
    ['replaces a pin 0.05 s away', 2.05, [1, 2.05, 3]],
    ['keeps a pin 0.06 s away', 2.06, [1, 2, 2.06, 3]],
  ])('%s', (_, t, expected) => {
    expect(times(upsertKeyframe(region, t, 0.2, 0.2))).toEqual(expected);
  });

  test('keeps the size of that moment and stays in the frame', () => {
    // The x of 0.9 is held to 1 - 0.4 = 0.6 and the y of -3 to 0.
    expect(upsertKeyframe(region, 1.5, 0.9, -3).keyframes[1]).toEqual({ t: 1.5, x: 0.6, y: 0, ...box });
    expect(addKeyframe(region, 1.5).keyframes[1]).toEqual({ t: 1.5, x: 0.25, y: 0.05, ...box });
  });

  test('pinning what is pinned already changes nothing', () => {
    // The pin at 2 s is dropped and put back with equal values, so the region itself is returned.
    expect(addKeyframe(region, 2)).toBe(region);
    const held = frozen(takeManualControl(region, 1.5));
    expect(takeManualControl(held, 1.5)).toBe(held);
  });
});

// The box starts at x 0.5, y 0.1. A factor of 9 is cut to 1 / 0.8 = 1.25, where the height fills
// the frame. A factor of 0.01 is raised to 0.15 / 0.4 = 0.375, so the height shrinks to 0.3 and
// the shape is kept.
test.each([
  ['about its centre', 0.5, { x: 0.6, y: 0.3, w: 0.2, h: 0.4 }],
  ['no larger than the frame', 9, { x: 0.45, y: 0, w: 0.5, h: 1 }],
  ['no narrower than the least width', 0.01, { x: 0.625, y: 0.35, w: 0.15, h: 0.3 }],
])('a box resizes %s', (_, factor, expected) => {
  const { t, ...rect } = zoomKeyframe(region, 3, factor).keyframes[2]!;
  for (const side of ['x', 'y', 'w', 'h'] as const) expect(rect[side]).toBeCloseTo(expected[side], 9);
});

// Both leave a single pin, but only taking over sets the mode to manual.
test('taking over holds the box where it is; a drag of an automatic box holds it where it was put', () => {
  expect(takeManualControl(region, 1.5)).toEqual({
    ...region,
    mode: 'manual',
    keyframes: [{ t: 1.5, x: 0.25, y: 0.05, ...box }],
  });
  expect(setStaticRegion(region, 1.5, 0.3, 0.1)).toEqual({
    ...region,
    keyframes: [{ t: 1.5, x: 0.3, y: 0.1, ...box }],
  });
});

test('pins can be removed down to the last, and moved past each other within their bounds', () => {
  expect(times(removeKeyframe(region, 1))).toEqual([1, 3]);
  expect(removeKeyframe(region, 5)).toBe(region);
  const single = frozen(regionOf(0));
  expect(removeKeyframe(single, 0)).toBe(single);

  // The 9 is clamped to 2.5, which is past the pin at 2 s, so the sort puts the moved pin second.
  const moved = retimeKeyframe(region, 0, 9, 0, 2.5);
  expect(moved.keyframes).toEqual([
    region.keyframes[1],
    { ...region.keyframes[0], t: 2.5 },
    region.keyframes[2],
  ]);
  expect(retimeKeyframe(region, 7, 1, 0, 9)).toBe(region);
  expect(retimeKeyframe(region, 0, 1, 0, 9)).toBe(region);
});

test('the nearest pin is found, the later of two equally near', () => {
  const pair = regionOf(0, 0, {
    keyframes: [
      { t: 4.97, x: 0, y: 0 },
      { t: 5.03, x: 0, y: 0 },
    ],
  });
  // Both pins are 0.03 s away, and a tie goes to the one that comes later in the list.
  expect(keyframeIndexNear(pair, 5)).toBe(1);
  expect(keyframeIndexNear(pair, 4.99)).toBe(0);
  // The nearest pin is 0.17 s away: outside the default window of 0.05 s, inside the window of 1 s
  // below.
  expect(keyframeIndexNear(pair, 5.2)).toBe(-1);
  expect(keyframeIndexNear(pair, 5.2, 1)).toBe(1);
  expect(neighborKeyframeTime([5, 1, 3], 3, 1)).toBe(5);
  // A time a hair past a pin counts as being on it, so the jump goes to 1 instead of back to 3.
  expect(neighborKeyframeTime([5, 1, 3], 3.00005, -1)).toBe(1);
  expect(neighborKeyframeTime([5, 1, 3], 5, 1)).toBeNull();
});
