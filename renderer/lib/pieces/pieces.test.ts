/*
 * Checks the list operations on pieces (split, trim, move, remove) and the two layouts in master
 * time, `pieceLayout` and `assembleSpans`, against each other. Most cases share three frozen
 * pieces over one source of 0 to 20 s. An operation that changes nothing must hand back the very
 * array it was given, so refusals are checked by identity and successes by value.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { always } from '../../../tests/drivers/always.ts';
import { anyPieces } from '../../../tests/drivers/records/anyPieces.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import {
  assembleSpans,
  edgeFits,
  movePiece,
  pieceLayout,
  removePiece,
  spansDuration,
  splitPiece,
  trimPiece,
} from './pieces.ts';

const source = frozen({ minSec: 0, maxSec: 20, cuts: [] });
const [a, b, c] = frozen([
  { id: 'a', start: 0, end: 5, note: 'kept' },
  { id: 'b', start: 8, end: 8.99 },
  { id: 'c', start: 10, end: 11 },
] as const);
const pieces = frozen([a, b, c]);

describe('splitting', () => {
  test('leaves the first part its id and everything else it holds', () => {
    // The split time is rounded to whole milliseconds first, so 2.00049 cuts at exactly 2 and both
    // parts meet there.
    const [first, second] = splitPiece(pieces, 'a', 2.00049);
    expect(first).toEqual({ ...a, end: 2 });
    // The number in the id comes from a counter shared by the whole module, so only its pattern
    // can be relied on.
    expect(second).toEqual({ ...a, id: expect.stringMatching(/^seg-\d+$/), start: 2 });
  });

  test.each([
    ['b', 8.495, false],
    ['c', 10.5, true],
    ['c', 10.499, false],
    ['gone', 1, false],
  ])('%s at %d s: %s', (id, at, works) => {
    // Both parts need 0.5 s: `b` lasts 0.99 s and can't give that, while `c` lasts 1 s and splits
    // only in its middle, since 10.499 leaves 0.499 s.
    expect(splitPiece(pieces, id, at) !== pieces).toBe(works);
  });
});

test.each([
  ['an end stops half a second after the start', 'a', { end: 0.1 }, { end: 0.5 }],
  ['an end stops at the end of the source', 'c', { end: 99 }, { end: 20 }],
  ['a start stops at the start of the source', 'c', { start: -1 }, { start: 0 }],
  ['both edges move at once', 'a', { start: 6, end: 7.0004 }, { start: 6, end: 7 }],
  ['an outward move that the limits turn inward is refused', 'over', { end: 25 }, null],
  ['an edge that stays is no change', 'a', { start: 0, end: 5 }, null],
  ['an edge at its limit is no change', 'whole', { end: 30 }, null],
])('%s', (_, id, bounds, changed) => {
  // `over` already ends past the source: asked for 25, its end clamps to 20, which is inward of
  // 22, so nothing changes.
  const all = frozen([...pieces, { id: 'over', start: 12, end: 22 }, { id: 'whole', start: 12, end: 20 }]);
  // With both bounds given the end is placed first, so a start of 6 is measured against the new
  // end 7, not the old 5.
  const next = trimPiece(all, () => source, id, bounds);
  if (changed) expect(next.find((piece) => piece.id === id)).toMatchObject(changed);
  else expect(next).toBe(all);
});

test('an edge may move while half a second is left', () => {
  expect([edgeFits(a, 'end', 0.5), edgeFits(a, 'start', 4.6)]).toEqual([true, false]);
});

test('a piece moves to its place in the new list', () => {
  expect(movePiece(pieces, 'a', 99)).toEqual([b, c, a]);
  expect(movePiece(pieces, 'c', -3)).toEqual([c, a, b]);
  // The index is truncated before it is compared: 1.9 becomes 1, where `b` already stands.
  expect(movePiece(pieces, 'b', 1.9)).toBe(pieces);
});

test('the last piece is never removed', () => {
  expect(removePiece(pieces, 'b')).toEqual([a, c]);
  const single = [a];
  expect(removePiece(single, 'a')).toBe(single);
});

test('blocks and spans tell the same finished length, end to end from 0', () => {
  always(
    fc.property(anyPieces, ({ pieces, source }) => {
      let at = 0;
      for (const span of assembleSpans(pieces, () => source)) {
        expect(span.at).toBeCloseTo(at, 6);
        // The next span must begin where this one's source length runs out, whichever piece it
        // belongs to.
        at = span.at + span.end - span.start;
      }
      const layout = pieceLayout(pieces, () => source);
      const blocksEnd = layout.reduce((end, block) => {
        expect(block.at).toBeCloseTo(end, 6);
        return end + block.durationSec;
      }, 0);
      expect(blocksEnd).toBeCloseTo(at, 6);
      expect(spansDuration(assembleSpans(pieces, () => source))).toBeCloseTo(at, 6);
    }),
  );
});

test('a piece without a source, or inside a cut, is left out', () => {
  const cuts = [{ start: 7, end: 9.5 }];
  const layout = pieceLayout(pieces, (piece) => (piece.id === 'a' ? null : { ...source, cuts }));
  // `b` (8 to 8.99) lies wholly in the cut from 7 to 9.5. Pieces left out take no master time, so
  // `c` starts at 0.
  expect(layout).toEqual([{ piece: c, at: 0, durationSec: 1 }]);
});
