import { PIECE_EDGE, PIECE_SLACK } from '../pieces/following.ts';
import { type PlacedSpan, spanAt } from '../pieces/masterTime.ts';

/** Where the element that plays the cut stands; `at` is master time. */
export type CutStep = { kind: 'outside' | 'end' } | { kind: 'boundary' | 'within'; at: number };

export const pieceAt = <P extends PlacedSpan>(cut: readonly P[], masterSec: number): P | null =>
  spanAt(cut, masterSec)?.span ?? null;

/** `elementSec` is a time in the source of the piece that owns the playhead. */
export function advanceFrom(
  cut: readonly PlacedSpan[],
  playhead: number,
  elementSec: number,
  totalSec: number,
): CutStep {
  const piece = pieceAt(cut, playhead);
  if (!piece || elementSec < piece.start - PIECE_SLACK || elementSec > piece.end + PIECE_SLACK)
    return { kind: 'outside' };
  const at = piece.at + (elementSec - piece.start);
  if (elementSec < piece.end - PIECE_EDGE) return { kind: 'within', at };
  return at >= totalSec - PIECE_EDGE
    ? { kind: 'end' }
    : { kind: 'boundary', at: piece.at + (piece.end - piece.start) };
}
