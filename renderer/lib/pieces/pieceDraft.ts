import type { Piece } from '../../../shared/records/pieces.ts';
import { dropIndexAt } from './masterTime.ts';
import { movePiece, type PieceBlock, pieceLayout, type SourceOf } from './pieces.ts';

/** What the track shows in place of the stored pieces during a drag. */
export interface PieceDraft {
  pieces: readonly Piece[];
  /** Added to the place of this piece and all later ones: they stand still while its start is trimmed. */
  shift: { id: string; sec: number } | null;
}

export function rippleShift<T extends { piece: Piece; at: number }>(
  items: readonly T[],
  shift: PieceDraft['shift'] | undefined,
): readonly T[] {
  const first = shift?.sec ? items.findIndex(({ piece }) => piece.id === shift.id) : -1;
  if (!shift || first < 0) return items;
  return items.map((item, i) => (i < first ? item : { ...item, at: item.at + shift.sec }));
}

/** A lone piece always counts as selected. */
export const shownSelection = (blocks: readonly PieceBlock[], selectedId: string | null): string | null =>
  (blocks.length === 1 ? blocks[0] : blocks.find(({ piece }) => piece.id === selectedId))?.piece.id ?? null;

/** A trimmed piece is a new record, so a trim never counts as a reorder. */
export const isReorder = (from: readonly Piece[], draft: PieceDraft | null): boolean =>
  draft !== null &&
  draft.pieces !== from &&
  draft.pieces.length === from.length &&
  draft.pieces.every((piece) => from.includes(piece));

/** The list with a piece at another place among the blocks; pieces that play nothing have no block. */
export function moveBlock<P extends Piece>(
  from: readonly P[],
  layout: readonly PieceBlock<P>[],
  id: string,
  to: number,
): readonly P[] {
  if (to < 0 || to >= layout.length || layout[to]!.piece.id === id) return from;
  const follower = layout.filter(({ piece }) => piece.id !== id)[to]?.piece;
  const rest = from.filter((piece) => piece.id !== id);
  return movePiece(from, id, follower ? rest.indexOf(follower) : rest.length);
}

/** The piece list for each place of the pointer that drags a block; the same list while the order stays. */
export function beginReorder(
  from: readonly Piece[],
  sourceOf: SourceOf,
  id: string,
  downSec: number,
): ((pointerSec: number) => readonly Piece[]) | null {
  const layout = pieceLayout(from, sourceOf);
  const own = layout.findIndex(({ piece }) => piece.id === id);
  if (own < 0) return null;
  const grabSec = downSec - layout[own]!.at;
  const widths = layout.toSpliced(own, 1).map(({ durationSec }) => durationSec);
  let last = { index: own, pieces: from };
  return (pointerSec) => {
    const index = dropIndexAt(widths, pointerSec - grabSec);
    if (index !== last.index) last = { index, pieces: moveBlock(from, layout, id, index) };
    return last.pieces;
  };
}
