/*
 * Places words of a recording on a finished timeline and compares where they land. `placed`
 * reduces each result to its text and times, so that order, omissions and repeats show in one
 * list.
 */
import { expect, test } from 'vitest';
import { type FinishedSpan, placeFinished } from './placeFinished.ts';

const word = (text: string, start: number, end: number) => ({ text, start, end });
const placed = (spans: FinishedSpan[], words: ReturnType<typeof word>[]) =>
  placeFinished(spans, words).map(({ word: { text }, start, end }) => [text, start, end]);

test('a word whose middle is cut goes; one that runs into a cut ends where the cut joins', () => {
  // Both spans need this very object: spans are grouped into pieces by identity, not by equal
  // times.
  const piece = { start: 0, end: 10 };
  const spans = [
    { piece, start: 1, end: 3, at: 0 },
    { piece, start: 5, end: 10, at: 2 },
  ];
  const words = [word('early', 0, 0.9), word('in', 2, 2.5), word('runs', 2.8, 3.1), word('cut', 3.5, 4)];
  // "runs" has its middle at 2.95, before the cut, so it stays, and its end at 3.1 falls to the
  // joint at 2. "out" has its middle at 5.25 and starts at that joint.
  expect(placed(spans, [...words, word('out', 4.9, 5.6)])).toEqual([
    ['in', 1, 1.5],
    ['runs', 1.8, 2],
    ['out', 2, 2.6],
  ]);
});

test('words follow pieces that play out of order, twice where a stretch plays twice', () => {
  const [late, early] = [
    { start: 4, end: 6 },
    { start: 0, end: 5 },
  ];
  // Source time 4 to 5 lies in both pieces, so "b" is heard at 0 + 0.2 and again at 2 + 4.2.
  // Results come in the order of the pieces, not of the words.
  const spans = [
    { piece: late, ...late, at: 0 },
    { piece: early, ...early, at: 2 },
  ];
  expect(placed(spans, [word('a', 1, 2), word('b', 4.2, 4.6)])).toEqual([
    ['b', 0.2, 0.6],
    ['a', 3, 4],
    ['b', 6.2, 6.6],
  ]);
});

test('nothing plays, nothing is said', () => {
  // Without spans the window runs from Infinity to -Infinity, which no word can meet.
  expect(placed([], [word('a', 1, 2)])).toEqual([]);
});
