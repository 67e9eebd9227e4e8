import fc from 'fast-check';
import type { PieceSource } from '../../../renderer/lib/pieces/pieces.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { frozen } from './frozen.ts';

const SOURCE_SEC = 30;

const anySpan = (minMs: number) =>
  fc
    .tuple(fc.integer({ min: 0, max: 2500 }), fc.integer({ min: minMs / 10, max: 500 }))
    .map(([start, length]) => ({ start: start / 100, end: (start + length) / 100 }));

/** Pieces in any order, overlapping or not, over one source with cuts. */
export const anyPieces: fc.Arbitrary<{ pieces: readonly Piece[]; source: PieceSource }> = fc
  .tuple(fc.array(anySpan(500), { minLength: 1, maxLength: 6 }), fc.array(anySpan(20), { maxLength: 10 }))
  .map(([pieces, cuts]) =>
    frozen({
      pieces: pieces.map((piece, i) => ({ id: `piece-${i}`, ...piece })),
      source: { minSec: 0, maxSec: SOURCE_SEC, cuts },
    }),
  );
