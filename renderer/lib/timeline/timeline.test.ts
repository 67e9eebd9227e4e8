/*
 * Exercises the view arithmetic, the remembered views, edge snapping and the playhead. Random
 * windows test the clamping that panning, zooming and restoring share, and fixed cases pin worked
 * numbers. Where a test uses `toBe` on an object, it is the identity that counts, not just equal
 * values. The remembered views sit in one map for the whole module, so what a test stores there
 * outlasts it.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { always } from '../../../tests/drivers/always.ts';
import { playheadPlacement } from './playheadPlacement.ts';
import { restoredWindow, setCachedWindow, windowCacheKey } from './rememberedViews.ts';
import { snapSec, snapSecFor, snapTargets, wordEdges } from './snapping.ts';
import * as view from './viewWindow.ts';

const window = (from: number, to: number): view.TimelineWindow => ({ from, to });

test('every pan and zoom stays within the timeline and keeps its span where that fits', () => {
  const sec = fc.double({ min: -50, max: 150, noNaN: true });
  always(
    fc.property(sec, sec, fc.double({ min: 0, max: 100, noNaN: true }), (from, to, length) => {
      const clamped = view.clampWindow(window(from, to), length);
      expect(clamped.from).toBeGreaterThanOrEqual(0);
      // The end is computed as start plus span, which may round to slightly more than the length.
      expect(clamped.to).toBeLessThanOrEqual(length + 1e-9);
      // The other branch takes reversed and empty windows as well as those at least as long as the
      // timeline.
      if (to > from && to - from < length) expect(clamped.to - clamped.from).toBeCloseTo(to - from, 9);
      else expect(clamped).toEqual(window(0, length));
    }),
  );
});

test('zooming keeps the time under the anchor, down to two seconds', () => {
  // The anchor at 15 lies a quarter into the view. The span shrinks from 20 to 10, so the start is
  // 15 - 0.25 * 10 = 12.5.
  expect(view.zoomAt(window(10, 30), 60, 2, 15)).toEqual(window(12.5, 22.5));
  expect(view.zoomAt(window(10, 12), 60, 9, 11)).toEqual(window(10, 12));
  // A span of 20 / 0.1 = 200 is capped at the length of 60.
  expect(view.zoomAt(window(10, 30), 60, 0.1, 15)).toEqual(window(0, 60));
  expect(view.zoomAt(window(0, 0), 0, 2, 0)).toEqual(window(0, 0));
});

test('a pan or zoom that has nowhere to go leaves the very same view', () => {
  const [whole, first] = [window(0, 60), window(0, 2)];
  expect(view.panBy(whole, 60, 5)).toBe(whole);
  expect(view.panBy(first, 60, -5)).toBe(first);
  expect(view.zoomAt(whole, 60, 0.5, 30)).toBe(whole);
  expect(view.zoomAt(first, 60, 2, 1)).toBe(first);
});

test('pixels and seconds', () => {
  const scale = view.windowScale(window(10, 20), 500);
  expect([view.timeToPx(12, scale), view.pxToTime(100, scale)]).toEqual([100, 12]);
  // An empty window has a scale of 0, so every pixel maps to its start instead of dividing by
  // zero.
  expect(view.pxToTime(77, view.windowScale(window(3, 3), 500))).toBe(3);
  expect([view.panDelta(window(0, 10), 100, 5), view.panDelta(window(0, 10), 0, 5)]).toEqual([-0.5, 0]);
  // The limit is 0.001 s below the length, here 59.999.
  expect([view.isZoomed(window(0, 59.9995), 60), view.isZoomed(window(0, 59.998), 60)]).toEqual([
    false,
    true,
  ]);
});

describe('the view of a timeline', () => {
  test('stays when zoomed and follows the length when whole', () => {
    expect(view.followLength(window(10, 20), 60, 70)).toEqual(window(10, 20));
    expect(view.followLength(window(0, 60), 60, 70)).toEqual(window(0, 70));
  });

  test('is remembered for the 24 timelines that were stored last', () => {
    for (let i = 0; i < 24; i++) setCachedWindow(`view-${i}`, window(1, 5), 60);
    // This read does not renew the entry: the 25th key still pushes view-0 out.
    expect(restoredWindow('view-0', 60)).toEqual(window(1, 5));
    setCachedWindow('view-1', window(1, 5), 60);
    setCachedWindow('view-24', window(1, 5), 60);
    // The stored span of 4 s does not fit into a length of 3, so the whole timeline comes back.
    expect(['view-0', 'view-1', 'view-24'].map((key) => restoredWindow(key, 3))).toEqual([
      null,
      window(0, 3),
      window(0, 3),
    ]);
  });

  test('is named after mode, source and length', () => {
    const key = (durationSec: number, source: string | null = '/a.mp4') =>
      windowCacheKey({ mode: 'edit', source, durationSec });
    // `\x00` is the same separator as `\0`, which can't be written right before a digit.
    expect(key(12.345)).toBe('edit\0/a.mp4\x0012.35');
    expect([key(Number.NaN, null), key(-3, null)]).toEqual(['edit\0\x000.00', 'edit\0\x000.00']);
  });
});

test('an edge snaps ten pixels far, to the nearest target, the earlier one of two', () => {
  expect([snapSecFor(100), snapSecFor(0)]).toEqual([0.1, 0.4]);
  // 2 is equally far from 3 and 1 and takes 1, though 3 is listed first; a distance equal to the
  // radius still snaps. 9 has no target in reach and stays.
  expect([1.1, 4.9, 2, 9].map((sec) => snapSec(sec, [5, 3, 1], 1))).toEqual([1, 5, 1, 9]);
  const layout = ['a', 'b'].map((id, at) => ({ piece: { id, start: 0, end: 1 }, at, durationSec: 1 }));
  // The dragged piece's own edges, 0 and 1, are left out; the 1 here is the start of the other
  // piece.
  expect(snapTargets(layout, 'a', 0.3)).toEqual([0.3, 1, 2]);
  const words = [
    { start: 1, end: 3 },
    { start: 2, end: 4 },
  ];
  expect(wordEdges(words)).toEqual([1, 2, 3, 4]);
  expect(wordEdges(words)).toBe(wordEdges(words));
});

test('the playhead stands on whole device pixels, and only within the view', () => {
  const shown = { scale: { pxPerSec: 10, offsetSec: 0 }, window: window(0, 5), live: true, ratio: 2 };
  // 1.03 s is 10.3 px, which snaps to 10.5 at two device pixels per pixel; half of the 2 px line
  // is then taken off.
  expect(playheadPlacement({ ...shown, t: 1.03 })).toEqual({ left: 9.5, visible: true });
  expect(playheadPlacement({ ...shown, t: 5.01 }).visible).toBe(false);
});
