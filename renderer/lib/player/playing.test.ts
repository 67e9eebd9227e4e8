import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { Span } from '../../../shared/records/time.ts';
import { anyPieces } from '../../../tests/drivers/anyPieces.ts';
import * as following from '../pieces/following.ts';
import { assembleSpans, type MasterSpan, spansDuration } from '../pieces/pieces.ts';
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
  fc.assert(
    fc.property(anyPieces, ({ pieces, source }) => {
      const spans = assembleSpans(pieces, () => source);
      fc.pre(spans.length > 0);
      expect(playThrough(spans, source.cuts)).toEqual(spans.map(({ start, end }) => [start, end]));
    }),
    { numRuns: 500 },
  );
});

test('the picture on screen tells the master time, wherever in its piece the playhead was', () => {
  fc.assert(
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
