import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { Span } from '../../../shared/records/time.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyPieces } from '../../../tests/drivers/records/anyPieces.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import * as following from '../pieces/following.ts';
import { assembleSpans, type MasterSpan } from '../pieces/pieces.ts';
import { jumpFrom, splitJumps } from './jumps.ts';

/** What a viewer sees when the element plays and takes every jump the moment it is due. */
function playThrough(spans: readonly MasterSpan[], cuts: readonly Span[]): [number, number][] {
  const seen: [number, number][] = [];
  let pieceId = spans[0]!.piece.id;
  let sec = spans[0]!.start;
  for (;;) {
    const jumps = following.playJumps(spans, pieceId, cuts);
    const jump = jumpFrom(sec, splitJumps(jumps), 0);
    if (jump?.kind === 'end') return seen;
    if (jump) {
      pieceId = following.jumpLanding(spans, pieceId, jump.to, jump.kind).pieceId;
      sec = jump.to;
    } else {
      const until = Math.min(...jumps.map((next) => next.start).filter((start) => start > sec));
      seen.push([sec, until]);
      sec = until;
    }
  }
}

test('the player plays exactly what pieces and cuts keep, in their order', () => {
  always(
    fc.property(anyPieces, ({ pieces, source }) => {
      const spans = assembleSpans(pieces, () => source);
      fc.pre(spans.length > 0);
      expect(playThrough(spans, source.cuts)).toEqual(spans.map(({ start, end }) => [start, end]));
    }),
    500,
  );
});

test('the picture on screen tells the master time, wherever in its piece the playhead was', () => {
  always(
    fc.property(anyPieces, fc.nat(), fc.nat(), ({ pieces, source }, one, other) => {
      const spans = assembleSpans(pieces, () => source);
      fc.pre(spans.length > 0);
      const playing = spans[one % spans.length]!;
      const inPiece = spans.filter((span) => span.piece === playing.piece);
      const playhead = inPiece[other % inPiece.length]!.at;
      const isAtEnd = playing === inPiece.at(-1) && playing.end - playing.start <= 0.021;
      fc.pre(!isAtEnd);
      expect(following.elementToMaster(spans, playhead, playing.start)).toBeCloseTo(playing.at, 6);
    }),
  );
});

// Master time: 0–2 and 2–4 of piece "late" (a cut between them), then 4–7 of piece "early".
const spans = frozen(
  assembleSpans(
    [
      { id: 'late', start: 10, end: 15 },
      { id: 'early', start: 2, end: 5 },
    ],
    () => ({ minSec: 0, maxSec: 20, cuts: [{ start: 12, end: 13 }] }),
  ),
);

test.each([
  [0.5, 11, 'within', 1],
  [0.5, 12.5, 'within', 2],
  [3.9, 14.985, 'boundary', 4],
  [3.9, 15.04, 'boundary', 4],
  [3.9, 15.06, 'outside', 3.9],
  [3.9, 9.94, 'outside', 3.9],
  [5, 4.979, 'within', 6.979],
  [5, 4.981, 'end', 7],
  [5, 99, 'end', 7],
])('playhead %d, element at %d: %s, at %d', (playhead, elementTime, kind, at) => {
  expect(following.pieceAdvance(spans, playhead, elementTime, 7)).toEqual({
    kind,
    at: expect.closeTo(at, 9),
  });
});

test('the next piece is the one after what is heard', () => {
  const early = { at: 4, sourceSec: 2 };
  expect(following.nextPieceAfter(spans, 0)).toEqual(early);
  expect(following.nextPieceAfter(spans, 3.99, 15.03)).toEqual(early);
  expect(following.nextPieceAfter(spans, 3.99, 2.01)).toBeNull();
  expect(following.nextPieceAfter(spans, 4)).toBeNull();
});

test('a paused element moves only when it shows another frame', () => {
  expect(following.restingSeek(spans, 2, 13.01)).toBeNull();
  expect(following.restingSeek(spans, 2, 12)).toBe(13);
});
