/*
 * Checks the zoom level over time, as controlsFor builds the curve from zooms and holes and
 * levelFrom reads it. A level of 1 is the unzoomed picture. Fixed cases pin the shape of the
 * eases, and a property compares curves made with and without cuts.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { always } from '../../../tests/drivers/always.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { zoomOf } from '../../../tests/drivers/records/zoomOf.ts';
import { controlsFor, levelFrom } from './zoomCurve.ts';

const levels = (zooms: Zoom[], times: number[], holes: { start: number; end: number }[] = []) => {
  const controls = controlsFor(frozen(zooms), frozen(holes));
  return times.map((t) => Math.round(levelFrom(controls, t) * 1000) / 1000);
};
const smooth = { ease: 'smooth', scale: 1.3 } as const;

// Columns: zooms, times, levels. A zoom of 0.4 s has room for only 0.2 s of easing each way, so it
// peaks at 1.2. Touching zooms go from 1.2 to 1.1 without dropping to 1.
test.each([
  ['a snap changes within a frame', [zoomOf(1, 3)], [0.98, 1, 2.98, 3], [1, 1.2, 1.2, 1]],
  [
    'a smooth zoom eases over 0.3 s',
    [zoomOf(1, 3, smooth)],
    [1, 1.15, 1.3, 2.7, 2.85, 3],
    [1, 1.15, 1.3, 1.3, 1.15, 1],
  ],
  ['a short one over half its length', [zoomOf(1, 1.4, smooth)], [1.1, 1.2, 1.3], [1.15, 1.3, 1.15]],
  [
    'neighbours go straight from one to the other',
    [zoomOf(1, 3), zoomOf(3, 5, { scale: 1.1 })],
    [2.98, 3, 5],
    [1.2, 1.1, 1],
  ],
])('%s', (_, zooms, times, expected) => {
  expect(levels(zooms, times)).toEqual(expected);
});

test('a smooth zoom eases where it plays, not inside a cut', () => {
  const holes = [
    { start: 0.5, end: 1.5 },
    { start: 4.5, end: 6 },
  ];
  // Both edges of the zoom lie in holes, so the ease in starts where the first hole ends (1.5) and
  // the ease out is over where the second begins (4.5).
  expect(levels([zoomOf(1, 5, smooth)], [1.5, 1.65, 1.8, 4.2, 4.35, 4.5], holes)).toEqual([
    1, 1.15, 1.3, 1.3, 1.15, 1,
  ]);
});

test('inside a cut the level stands still; elsewhere cuts change nothing', () => {
  const gaps = fc.array(fc.tuple(fc.integer({ min: 30, max: 3000 }), fc.integer({ min: 20, max: 4000 })), {
    minLength: 1,
    maxLength: 8,
  });
  // Gaps and lengths add up in whole milliseconds, so the spans come out in order and never touch.
  const spans = (list: [number, number][]) => {
    let t = 0;
    return list.map(([gap, length]) => {
      const start = t + gap;
      t = start + length;
      return { start: start / 1000, end: t / 1000 };
    });
  };
  always(
    fc.property(gaps, gaps, fc.double({ min: 0, max: 1, noNaN: true }), (zoomGaps, holeGaps, part) => {
      const zooms = frozen(spans(zoomGaps).map(({ start, end }) => zoomOf(start, end)));
      const holes = frozen(spans(holeGaps));
      const plain = controlsFor(zooms);
      const around = controlsFor(zooms, holes);
      // Anywhere in a hole the level is already the one that the plain curve has at the hole's
      // end.
      for (const { start, end } of holes)
        expect(levelFrom(around, start + (end - start) * part)).toBeCloseTo(levelFrom(plain, end), 6);
      let from = 0;
      for (const { start, end } of holes) {
        // Stops a sixtieth of a second before the hole, where the level may already be changing.
        // Gaps of at least 30 ms leave some time to test in front of each hole.
        const t = from + (start - 1 / 60 - from) * part;
        if (t > from) expect(levelFrom(around, t)).toBeCloseTo(levelFrom(plain, t), 6);
        from = end;
      }
    }),
  );
});
