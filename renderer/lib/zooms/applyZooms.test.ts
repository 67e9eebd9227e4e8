/*
 * Checks that zooms are folded into a framing timeline as smaller crops, and which sources are
 * large enough for them. Crops are read back through cropAt, so the values between keyframes count
 * too. Inputs are frozen, which makes a write to them fail.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { cropAt } from '../../../shared/framing/rectAt.ts';
import { centreCropTimeline } from '../../../shared/framing/wholeShot.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyTimeline } from '../../../tests/drivers/records/anyTimeline.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import { applyZooms } from './applyZooms.ts';
import { canZoom } from './canZoom.ts';

test('a zoom shrinks the crop about its centre for its own time', () => {
  const base = frozen(centreCropTimeline(1920, 1080, 10));
  const [segment] = applyZooms(base, [zoomOf(2, 4)]).segments;
  const crop = segment!.crops[0]!;
  expect(cropAt(crop, 1.9)).toEqual({ x: 656, y: 0, w: 606, h: 1080 });
  // At 1.2 the height is 1080 / 1.2 = 900 and the width 606 / 1.2 = 505, made even as 506. Half of
  // what was lost goes to each side: x = 656 + 50, y = 90.
  expect(cropAt(crop, 3)).toEqual({ x: 706, y: 90, w: 506, h: 900 });
  expect(cropAt(crop, 4)).toEqual({ x: 656, y: 0, w: 606, h: 1080 });
});

test('a zoom leaves at least 720 lines, and two people alone', () => {
  const tall = (h: number) => {
    const base = centreCropTimeline((h * 16) / 9, h, 10);
    return applyZooms(frozen(base), [zoomOf(0, 10, { scale: 1.3 })]).segments[0]!.crops[0]!.keyframes[1]!.h;
  };
  // 1080 / 1.3 gives 830. At 800 the level is held to 800 / 720, and a crop of 720 or less keeps
  // its height.
  expect([tall(1080), tall(800), tall(720), tall(360)]).toEqual([830, 720, 720, 360]);

  const pair = frozen({ ...centreCropTimeline(1920, 1080, 10) });
  const split = frozen({ ...pair, segments: [{ ...pair.segments[0]!, layout: 'split' as const }] });
  // toBe asks for the very same object: a split layout, an empty list and a zoom past the 10 s
  // timeline must all return the input itself.
  expect(applyZooms(split, [zoomOf(0, 10)])).toBe(split);
  expect(applyZooms(pair, [])).toBe(pair);
  expect(applyZooms(pair, [zoomOf(20, 30)])).toBe(pair);
});

test('whatever the framing and the zooms, the crop stays inside the source', () => {
  const anyZooms = fc.array(
    fc.tuple(
      fc.integer({ min: 0, max: 40 }),
      fc.constantFrom(1.1, 1.2, 1.3),
      fc.constantFrom('snap', 'smooth'),
    ),
    { minLength: 1, maxLength: 6 },
  );
  always(
    fc.property(anyTimeline, anyZooms, fc.double({ min: 0, max: 1, noNaN: true }), (timeline, list, part) => {
      // Each zoom lasts 3 s and starts at most 2 s into its own 5 s slot, so neighbours may touch
      // but never overlap.
      const zooms = list.map(([at, scale, ease], i) =>
        zoomOf(i * 5 + at / 20, i * 5 + 3 + at / 20, { scale, ease }),
      );
      const zoomed = applyZooms(timeline, frozen(zooms), frozen([{ start: 1, end: 2.5 }]));
      for (const { start, end, crops } of zoomed.segments)
        for (const crop of crops) {
          const { x, y, w, h } = cropAt(crop, start + (end - start) * part);
          // The width and height must be at least 2; the 1e-6 allows for floating-point error.
          expect(Math.min(x, y, w - 2, h - 2)).toBeGreaterThanOrEqual(-1e-6);
          expect(x + w).toBeLessThanOrEqual(timeline.width + 1e-6);
          expect(y + h).toBeLessThanOrEqual(timeline.height + 1e-6);
        }
    }),
  );
});

// A crop 720 lines high is already at the minimum and leaves no room to zoom, while a portrait
// source keeps its full 1920.
test.each([
  [{ width: 1920, height: 1080 }, true],
  [{ width: 1280, height: 720 }, false],
  [{ width: 1080, height: 1920 }, true],
  [null, true],
])('a source of %o is large enough for zooms: %s', (dims, expected) => {
  expect(canZoom(dims)).toBe(expected);
});
