import type { Piece } from '../../../shared/records/pieces.ts';
import { shownTime, type Transport } from '../player/transport.ts';
import { UNDO_LABEL, type UndoLabel } from '../undo/undoLabels.ts';
import { describesDefaultPiece } from './clipPieces.ts';
import { firstMasterAt, spanAt } from './masterTime.ts';
import {
  assembleSpans,
  type PieceSource,
  pieceLayout,
  removePiece,
  splitFits,
  splitPiece,
} from './pieces.ts';

/** What piece editing reads and writes of one clip, whichever store owns it. */
export interface PieceTarget<Mark = unknown> {
  pieces(): readonly Piece[];
  /** Null stores the default piece. */
  write(next: readonly Piece[] | null): void;
  /** Pushes the clip's undo step; the mark leads back to before it. */
  begin(label: UndoLabel): Mark;
  /** Drops the step again when nothing changed since. */
  cancel(mark: Mark): void;
  source(): PieceSource;
  selected(): string | null;
  select(id: string | null): void;
}

/** Stands in for a clip that no longer exists. */
export const NO_SOURCE: PieceSource = Object.freeze({ minSec: 0, maxSec: 0, cuts: Object.freeze([]) });

export const SPLIT_REASON = 'Both parts must be at least 0.5 s';
export const LAST_PIECE_REASON = "The last piece can't be removed";

/** Stores a new piece list as one undo step; returns false when it is equivalent to the current one. */
export function commitPieces<Mark>(
  target: PieceTarget<Mark>,
  next: readonly Piece[] | null,
  label: UndoLabel,
): boolean {
  const live = target.pieces();
  const source = target.source();
  if (next === live || [live, next].every((pieces) => describesDefaultPiece(source, pieces))) return false;
  const mark = target.begin(label);
  target.write(next);
  target.cancel(mark);
  return true;
}

/** What plays at a master time, if it may be split there. */
function splitPoint(target: PieceTarget, pieces: readonly Piece[], masterSec: number) {
  const source = target.source();
  const spans = assembleSpans(pieces, () => source);
  const point = spanAt(spans, masterSec);
  return point && splitFits(point.span.piece, point.sourceSec) ? point : null;
}

/** Why a split at a master time would not work, or null. */
export const splitRefusal = (target: PieceTarget, masterSec: number): string | null =>
  splitPoint(target, target.pieces(), masterSec) ? null : SPLIT_REASON;

/** Splits the piece that plays at a master time; returns the reason it can't, or null. */
export function splitAt(target: PieceTarget, masterSec: number): string | null {
  const pieces = target.pieces();
  const point = splitPoint(target, pieces, masterSec);
  if (!point) return SPLIT_REASON;
  const next = splitPiece(pieces, point.span.piece.id, point.sourceSec);
  return commitPieces(target, next, UNDO_LABEL.pieceSplit) ? null : SPLIT_REASON;
}

/** Why a piece can't go, or null. */
export function removeRefusal(target: PieceTarget, id: string): string | null {
  const pieces = target.pieces();
  if (!pieces.some((piece) => piece.id === id)) return null;
  const source = target.source();
  const rest = removePiece(pieces, id);
  const leavesNothing = rest === pieces || pieceLayout(rest, () => source).length === 0;
  return leavesNothing ? LAST_PIECE_REASON : null;
}

/** Removes a piece; returns the reason it can't, or null. */
export function removePieceNamed(target: PieceTarget, id: string): string | null {
  const refusal = removeRefusal(target, id);
  if (refusal) return refusal;
  const pieces = target.pieces();
  const rest = removePiece(pieces, id);
  if (rest === pieces) return null;
  if (target.selected() === id) target.select(null);
  commitPieces(target, rest, UNDO_LABEL.pieceRemove);
  return null;
}

/** Splits at the frame on screen, for the split key and button. */
export function pieceSplitKeys(
  target: PieceTarget,
  clock: Pick<Transport, 'playing' | 'liveTime' | 'currentTime'>,
) {
  const now = () => shownTime(clock);
  return {
    split: (): boolean => splitAt(target, now()) === null,
    refusalReason: (): string | null => splitRefusal(target, now()),
  };
}

/** Goes back to the default piece; the frame at the playhead stays on screen. False when it was the default. */
export function resetPieces(
  target: PieceTarget,
  playhead?: { currentTime(): number; seek(masterSec: number): void },
): boolean {
  const spans = () => assembleSpans(target.pieces(), target.source);
  const shown = playhead && spanAt(spans(), playhead.currentTime());
  if (!commitPieces(target, null, UNDO_LABEL.trim)) return false;
  const at = shown && firstMasterAt(spans(), shown.sourceSec);
  if (at != null) playhead!.seek(at);
  return true;
}
