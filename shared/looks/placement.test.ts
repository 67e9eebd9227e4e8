import { expect, test } from 'vitest';
import {
  clampBoxPos,
  fitTitle,
  inFrameCentre,
  keepInFrame,
  placeTitle,
  tiltedBox,
  wrapperStyle,
} from './placement.ts';

test('boxes keep a margin inside the frame', () => {
  expect([0.99, 0.01].map((c) => inFrameCentre(c, 0.2, 0.04))).toEqual([0.86, 0.14]);
  expect(inFrameCentre(0.9, 0.95, 0.04)).toBe(0.5);
  const low = keepInFrame({ cx: 0.5, cy: 1 }, { w: 0.2, h: 0.1 }, 9 / 16);
  expect(low.cy).toBeCloseTo(0.9275);
  expect(wrapperStyle({ cx: 0.5, cy: 0.83 }).transform).toBe(
    'translate(clamp(min(4cqw, 50cqw - 50%), 50cqw - 50%, max(100cqw - 4cqw - 100%, 50cqw - 50%)), ' +
      'clamp(min(4cqw, 50cqh - 50%), 83cqh - 50%, max(100cqh - 4cqw - 100%, 50cqh - 50%)))',
  );
});

test('a street title shrinks to fit, and is measured again where it wraps anew', () => {
  const centre = { cx: 0.9, cy: 0.08 };
  expect(fitTitle(centre, 0.62, { w: 1.25, h: 0.1 })).toEqual({ pos: { cx: 0.5, cy: 0.08 }, scale: 0.496 });
  expect(fitTitle(centre, 0.62, { w: 0, h: 0.1 })).toEqual({ pos: centre, scale: 0.62 });
  const sizes = [
    { w: 1.25, h: 0.1 },
    { w: 0.6, h: 0.3 },
  ];
  const restyled: number[] = [];
  const place = () =>
    placeTitle(
      centre,
      0.62,
      () => sizes.shift()!,
      (scale) => restyled.push(scale),
    );
  expect(place()).toEqual({ cx: 0.7, cy: 0.15 });
  expect(restyled).toEqual([0.496]);
  expect(clampBoxPos({ cx: 0.1, cy: 2 }, { w: 0.4, h: 1 })).toEqual({ cx: 0.2, cy: 0.5 });
});

test('a turned box covers more', () => {
  const turned = tiltedBox(100, 20, 90);
  expect([turned.w, turned.h].map(Math.round)).toEqual([20, 100]);
  expect(tiltedBox(100, 20, -1)).toEqual(tiltedBox(100, 20, 1));
});
