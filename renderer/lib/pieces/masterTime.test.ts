/*
 * Checks how timeline seconds map to source seconds and back, along with the lookups built on that
 * mapping. One small fixture, cut once and played out of source order, gives the hand-worked
 * cases, while generated pieces cover the round trip. The tests only read the fixture, so their
 * order doesn't matter.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { roundMs } from '../../../shared/records/time.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyPieces } from '../../../tests/drivers/records/anyPieces.ts';
import { wordsOf } from '../../../tests/drivers/records/anyTranscript.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import * as time from './masterTime.ts';
import { assembleSpans, pieceLayout, spansDuration } from './pieces.ts';

// Master time: 0–2 and 2–4 of piece "late" (a cut between them), then 4–7 of piece "early".
const late = { id: 'late', start: 10, end: 15 };
const early = { id: 'early', start: 2, end: 5 };
const hole = { start: 12, end: 13 };
const pieces = frozen([late, early]);
const source = frozen({ minSec: 0, maxSec: 20, cuts: [hole] });
const spans = frozen(assembleSpans(pieces, () => source));
const layout = pieceLayout(pieces, () => source);

test('every played moment finds its source second, and that one the moment again', () => {
  always(
    fc.property(anyPieces, fc.double({ min: 0, max: 1, noNaN: true }), ({ pieces, source }, part) => {
      const spans = assembleSpans(pieces, () => source);
      fc.pre(spans.length > 0);
      // Rounded first, since the way back returns a rounded time and is compared exactly.
      const masterSec = roundMs(part * spansDuration(spans));
      const { span, sourceSec } = time.spanAt(spans, masterSec)!;
      expect(source.cuts.some((cut) => cut.start < sourceSec && sourceSec < cut.end)).toBe(false);
      // Where two spans hold the same source second, the earlier would answer with its own time,
      // so the match pins the search to this span.
      expect(time.firstMasterAt(spans, sourceSec, (other) => other === span)).toBe(masterSec);
      expect(
        time.blockAt(
          pieceLayout(pieces, () => source),
          masterSec,
        )?.piece,
      ).toBe(span.piece);
    }),
  );
});

// At 2 s the first span ends (source 12) and the second begins (source 13); the one that begins
// wins.
test.each([
  ['before the start', -1, 'late', 10],
  ['at a seam', 2, 'late', 13],
  ['where the next piece begins', 4, 'early', 2],
  ['past the end', 99, 'early', 5],
])('%s plays the nearest moment', (_, masterSec, id, sourceSec) => {
  expect(time.spanAt(spans, masterSec)).toMatchObject({ span: { piece: { id } }, sourceSec });
});

test('a block owns its times, the last one its end too', () => {
  expect([-0.1, 0, 4, 7, 7.01].map((sec) => time.blockAt(layout, sec)?.piece.id)).toEqual([
    undefined,
    'late',
    'early',
    'early',
    undefined,
  ]);
});

// At master second 2 the cut closes, so one place has two answers: a start edge takes 13, where
// playing resumes, an end edge takes 12. Outside the block the edge runs on uncut: −1 gives 10 − 1
// = 9, and 5 gives 15 + 1 = 16.
test.each([
  ['start', -1, 9],
  ['start', 2, 13],
  ['end', 2, 12],
  ['end', 3.5, 14.5],
  ['end', 4, 15],
  ['end', 5, 16],
] as const)('the %s edge dragged to %d s lands on source second %d', (edge, masterSec, sourceSec) => {
  expect(time.edgeSourceSec(pieces, () => source, 'late', edge, masterSec)).toBe(sourceSec);
});

// "over" starts in the first span but ends at 12.1, past its end at 12. "after" is shifted by 2 −
// 13 = −11.
test('only words that play whole are placed', () => {
  const words = wordsOf(['in', 10, 10.4], ['over', 11.8, 12.1], ['cut', 12.3, 12.6], ['after', 13, 13.5]);
  const placed = time.placeWords(spans, (piece) => (piece.id === 'late' ? words : []));
  expect(placed.map(({ word, shift }) => [word.text, word.start + shift])).toEqual([
    ['in', 0],
    ['after', 2],
  ]);
});

test('a cut inside a piece closes in a seam', () => {
  expect(time.seamTimes(spans, hole)).toEqual([2]);
  // This gap lies between two pieces' source ranges, not between two spans of one piece.
  expect(time.seamTimes(spans, { start: 5, end: 10 })).toEqual([]);
});

// The middles lie at 50 and 150; right of both, the index is the row's length.
test('a dragged block drops before the first one whose middle lies right of it', () => {
  expect([0, 49, 51, 170, 999].map((x) => time.dropIndexAt([100, 100], x))).toEqual([0, 0, 1, 2, 2]);
});
