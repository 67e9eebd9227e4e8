/*
 * Checks how playing stretches are gathered into shots and where in them the looks fall.
 */
import { expect, test } from 'vitest';
import { shotsOf } from './shotsOf.ts';

const span = (start: number, end: number) => ({ start, end });

test('short stretches share a shot until it is long enough, but never across a long cut', () => {
  // The first shot plays 1 + 3 = 4 seconds; its one look comes after 2 of them, at second 3.
  expect(shotsOf([span(0, 1), span(2, 5), span(6, 12), span(13, 14), span(60, 61)])).toEqual([
    { start: 0, end: 5, looks: [3] },
    { start: 6, end: 12, looks: [7.5, 10.5] },
    { start: 13, end: 14, looks: [13.5] },
    { start: 60, end: 61, looks: [60.5] },
  ]);
});

test('hundreds of cuts cost no more looks than none, and every look falls on what plays', () => {
  // 294 seconds play, so a shot needs 294 / 90 = 3.27 of them: 8 stretches.
  const stretches = Array.from({ length: 700 }, (_, i) => span(i, i + 0.42));
  const looks = shotsOf(stretches).flatMap((shot) => shot.looks);
  expect(looks.length).toBeLessThanOrEqual(90);
  expect(looks.filter((sec) => sec % 1 > 0.4201)).toEqual([]);
});
