/*
 * Checks which stretches of a range count as unheard, given three words with a short and a long
 * gap between them.
 */
import { expect, test } from 'vitest';
import { unheard } from './unheard.ts';

const spans = (edges: number[][]) => edges.map(([start = 0, end = 0]) => ({ start, end }));
/**
 * The 9 seconds from 31 to 40 pass as a pause; the 59 from 41 to 100 don't.
 */
const words = spans([
  [30, 31],
  [40, 41],
  [100, 101],
]);

test.each([
  ['a range that was heard, pauses and all', [25, 50], []],
  ['a range elsewhere, however short', [200, 205], [[200, 205]]],
  [
    'the whole recording after two ranges',
    [0, 130],
    [
      [0, 30],
      [41, 100],
      [101, 130],
    ],
  ],
])('%s', (_, [start = 0, end = 0], missing) => {
  expect(unheard(words, { start, end })).toEqual(spans(missing));
});
