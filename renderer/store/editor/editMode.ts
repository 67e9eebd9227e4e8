import { missingOf } from '../../lib/clips/unreadable.ts';
import { installModeActions, type ModeKeys } from '../../lib/modes/modeActions.ts';
import { clipPieces } from '../../lib/pieces/clipPieces.ts';
import { pieceSplitKeys } from '../../lib/pieces/pieceTarget.ts';
import { clipPlayback } from '../clipPlayback.ts';
import { useEditor } from '../useEditor.ts';
import { installEditorUndo } from './editorUndo.ts';
import { editPieceTarget } from './pieceTarget.ts';
import { selectedClip } from './queue.ts';

export const editPlayback = clipPlayback('edit', useEditor, selectedClip);

function keys(): ModeKeys {
  const clip = selectedClip(useEditor.getState());
  if (!clip) return {};
  const target = editPieceTarget(clip.id);
  return {
    pieceSplit: clip.durationSec > 0 ? pieceSplitKeys(target, editPlayback.transport) : null,
    piece: {
      selected: clipPieces(clip).length > 1 && target.selected() !== null,
      clear: () => target.select(null),
    },
  };
}

/** Connects Edit to the undo, the keys and the timeline that all modes share. */
export function installEditMode(): void {
  installEditorUndo();
  const { transport, subscribePlaying } = editPlayback;
  const missing = () => missingOf(selectedClip(useEditor.getState()), 'Add a video first');
  installModeActions('edit', { transport, subscribePlaying, keys, missing });
}
