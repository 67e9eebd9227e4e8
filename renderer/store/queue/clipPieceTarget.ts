import type { Piece } from '../../../shared/records/pieces.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { clipPieces, clipSource } from '../../lib/pieces/clipPieces.ts';
import { NO_SOURCE, type PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import type { UndoLabel } from '../../lib/undo/undoLabels.ts';
import { usePreview } from '../previews/usePreview.ts';
import type { PlayedClip } from './clipPlayback.ts';

/** What a store of clips offers to piece editing. */
interface PieceOwner<Mark> {
  writePieces(clipId: string, pieces: readonly Piece[] | null): void;
  begin(clipId: string, label: UndoLabel): Mark;
  cancel(mark: Mark): void;
  selectedPieceId(): string | null;
  selectPiece(id: string | null): void;
}

/** The pieces of one clip, whichever store owns it; a clip that is gone has none. */
export function clipPieceTarget<Mark>(
  clipId: string,
  clip: () => PlayedClip | null | undefined,
  owner: PieceOwner<Mark>,
): PieceTarget<Mark> {
  const pieces = (): readonly Piece[] => {
    const present = clip();
    return present ? clipPieces(present) : [];
  };
  return {
    pieces,
    write: (next) => owner.writePieces(clipId, next),
    begin: (label) => owner.begin(clipId, label),
    cancel: owner.cancel,
    source() {
      const present = clip();
      if (!present) return NO_SOURCE;
      const preview = usePreview.getState().byClip[clipId];
      return clipSource(present, clipCuts(preview?.words, present.wordEdits, preview?.fillerWords));
    },
    selected() {
      const id = owner.selectedPieceId();
      return pieces().some((piece) => piece.id === id) ? id : null;
    },
    select: owner.selectPiece,
  };
}
