import { PIECE_EDGE, PIECE_SLACK } from '../pieces/following.ts';
import { type PlacedSpan, spanAt } from '../pieces/masterTime.ts';

/** Where the element that plays the cut stands; `at` is master time. */
type CutStep = { kind: 'outside' | 'end' } | { kind: 'boundary' | 'within'; at: number };

export const pieceAt = <P extends PlacedSpan>(cut: readonly P[], masterSec: number): P | null =>
  spanAt(cut, masterSec)?.span ?? null;

/**
 * `elementSec` is a time in the source of the piece that owns the playhead. An element that `hasArrived` (loaded, and
 * not seeking) and stands past the piece's end ran over it during a stall, so the piece is over.
 */
export function advanceFrom(
  cut: readonly PlacedSpan[],
  playhead: number,
  elementSec: number,
  totalSec: number,
  hasArrived = false,
): CutStep {
  const piece = pieceAt(cut, playhead);
  if (!piece || elementSec < piece.start - PIECE_SLACK) return { kind: 'outside' };
  if (elementSec > piece.end + PIECE_SLACK && !hasArrived) return { kind: 'outside' };
  const at = piece.at + (Math.min(elementSec, piece.end) - piece.start);
  if (elementSec < piece.end - PIECE_EDGE) return { kind: 'within', at };
  return at >= totalSec - PIECE_EDGE
    ? { kind: 'end' }
    : { kind: 'boundary', at: piece.at + (piece.end - piece.start) };
}
