/*
 * Lets the shared piece operations work on one clip of the editor's queue, through the store's own
 * operations.
 */
import type { PieceTarget } from '../../lib/pieces/pieceTarget.ts';
import { clipPieceTarget } from '../queue/clipPieceTarget.ts';
import { useEditor } from './useEditor.ts';

/** The pieces of a clip of the Edit queue. */
export function editPieceTarget(clipId: string): PieceTarget {
  const { getState } = useEditor;
  const { writePieces, beginEditorTrim, cancelEditorTrim, selectPiece } = getState();
  // Finds the clip anew at each call, because a change replaces its record; undefined once it is
  // removed.
  return clipPieceTarget(clipId, () => getState().queue.find(({ id }) => id === clipId), {
    writePieces,
    begin: beginEditorTrim,
    cancel: cancelEditorTrim,
    selectedPieceId: () => getState().selectedPieceId,
    selectPiece,
  });
}
