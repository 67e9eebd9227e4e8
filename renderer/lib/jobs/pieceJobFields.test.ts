import fc from 'fast-check';
import { expect, test } from 'vitest';
import { type KeptSegment, subtractSpans } from '../../../shared/cuts/spans.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyPieces } from '../../../tests/drivers/records/anyPieces.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { clipSpans, clipWindow } from '../pieces/clipPieces.ts';
import { spansForClip } from '../words/clipWords.ts';
import { pieceJobFields } from './pieceJobFields.ts';

const clipOf = (...pieces: [number, number][]) =>
  frozen({
    durationSec: 60,
    trim: { start: 5, end: 50 },
    pieces: pieces.map(([start, end], i) => ({ id: `p${i}`, start, end })),
  });
const trim = { start: 5, end: 50 };
const wordCuts = frozen([{ start: 4, end: 6 }]);

test.each([
  [
    'pieces in source order become cuts around them',
    pieceJobFields(clipOf([10, 20], [30, 40]), wordCuts),
    {
      trim,
      cutSpans: [
        { start: 0, end: 6 },
        { start: 15, end: 25 },
        { start: 35, end: 45 },
      ],
    },
  ],
  [
    'pieces in another order are told in theirs',
    pieceJobFields(clipOf([30, 40], [10, 20]), wordCuts),
    {
      trim,
      cutSpans: wordCuts,
      pieces: [
        { start: 25, end: 35 },
        { start: 5, end: 15 },
      ],
    },
  ],
  [
    'pieces that tile the window say nothing',
    pieceJobFields(clipOf([5, 20], [20, 50]), null),
    { trim, cutSpans: null },
  ],
  [
    'a clip without pieces',
    pieceJobFields({ durationSec: 60 }, wordCuts),
    { trim: null, cutSpans: wordCuts },
  ],
])('%s', (_, fields, expected) => {
  expect(fields).toEqual(expected);
});

/** Stretches in play order, those that run on joined. */
const joined = (segments: readonly KeptSegment[]): number[][] => {
  const runs: number[][] = [];
  for (const [start, end] of segments.map((segment) => segment.map(roundMs) as [number, number])) {
    const last = runs.at(-1);
    if (last?.[1] === start) last[1] = end;
    else runs.push([start, end]);
  }
  return runs;
};

test('an export keeps exactly what the player plays', () => {
  const inOrder = (pieces: readonly Piece[]): readonly Piece[] => {
    const kept: Piece[] = [];
    for (const piece of pieces.toSorted((a, b) => a.start - b.start))
      if (piece.start >= (kept.at(-1)?.end ?? 0)) kept.push(piece);
    return kept;
  };
  always(
    fc.property(anyPieces, fc.boolean(), fc.boolean(), ({ pieces, source }, sorted, trimmed) => {
      const played = sorted ? inOrder(pieces) : pieces;
      const hull = {
        start: Math.min(...played.map(({ start }) => start)),
        end: Math.max(...played.map(({ end }) => end)),
      };
      const clip = frozen({ durationSec: 30, pieces: played, ...(trimmed && { trim: hull }) });
      const { start, end } = clipWindow(clip);
      const job = pieceJobFields(clip, spansForClip(source.cuts, start, end));
      const exported = (job.pieces ?? [{ start: 0, end: roundMs(end - start) }]).flatMap((piece) =>
        subtractSpans([[piece.start, piece.end]], job.cutSpans ?? []),
      );
      expect(joined(exported.map(([from, to]) => [from + start, to + start]))).toEqual(
        joined(clipSpans(clip, source.cuts).map((span) => [span.start, span.end])),
      );
    }),
  );
});
