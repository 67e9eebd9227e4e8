/*
 * Checks the arithmetic on kept and cut time. Subtracting merges the cuts first, so its cases rest
 * on the merging tested at the top.
 */
import { expect, test } from 'vitest';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import { type KeptSegment, keptDuration, mergeSpans, subtractSpans } from './spans.ts';

const spans = (...pairs: [number, number][]) => frozen(pairs.map(([start, end]) => ({ start, end })));

// The empty span at 4 vanishes. The second check wants the very same array, since callers with one
// list share its result.
test('spans that touch or overlap are one, and the same list gives the same result', () => {
  const list = spans([5, 6], [1, 2], [2, 3], [2.5, 2.6], [4, 4]);
  expect(mergeSpans(list)).toEqual([
    [1, 3],
    [5, 6],
  ]);
  expect(mergeSpans(list)).toBe(mergeSpans(list));
});

// In the last case one cut shortens both segments, and they stay in playing order instead of being
// sorted.
test.each<[string, KeptSegment[], [number, number][], KeptSegment[]]>([
  ['covered whole', [[1, 2]], [[0, 3]], []],
  [
    'only touched',
    [[1, 2]],
    [
      [0, 1],
      [2, 3],
    ],
    [[1, 2]],
  ],
  [
    'cut inside and at an end',
    [[0, 10]],
    [
      [2, 3],
      [9, 12],
    ],
    [
      [0, 2],
      [3, 9],
    ],
  ],
  [
    'out of order',
    [
      [5, 8],
      [0, 3],
    ],
    [[2, 6]],
    [
      [6, 8],
      [0, 2],
    ],
  ],
])('subtracting from a segment that is %s', (_, segments, cuts, kept) => {
  expect(subtractSpans(frozen(segments), spans(...cuts))).toEqual(kept);
});

// A span from 3 to 3 merges to nothing, so the segments come back untouched, even unrounded.
test('nothing to take out leaves the very same segments', () => {
  const segments: KeptSegment[] = [[0, 1.23456]];
  expect(subtractSpans(segments, spans([3, 3]))).toBe(segments);
  expect([keptDuration(segments, 9), keptDuration(null, 9)]).toEqual([1.23456, 9]);
});
