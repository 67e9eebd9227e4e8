import { clamp } from '../../../../shared/general/clamp.ts';
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type { StreetPiece } from '../cut/records.ts';

/** An interview's second, seen through one piece of the cut. */
export interface PieceHit {
  piece: StreetPiece;
  masterSec: number;
}

/** Everywhere that an interview's second plays; on a joint it belongs to both pieces. */
export const inPieces = (pieces: readonly StreetPiece[], sourceId: string, sourceSec: number): PieceHit[] =>
  pieces
    .filter(
      (one) =>
        one.sourceId === sourceId &&
        one.start - FLOAT_NOISE <= sourceSec &&
        sourceSec <= one.end + FLOAT_NOISE,
    )
    .map((piece) => ({ piece, masterSec: piece.at + sourceSec - piece.start }));

/** The interview's second at a time of the cut, held inside the piece so that a drag never leaves it. */
export const pieceTime = ({ start, end, at }: StreetPiece, masterSec: number): number =>
  clamp(start + masterSec - at, start, end);
