/*
 * Joins the editor store to the parts shared between modes. Playback follows the selected clip,
 * and installing registers undo, exported marks and then the mode's actions, which use that same
 * playback.
 */
import { installModeActions } from '../../lib/modes/modeActions.ts';
import { clipModeActions } from '../queue/clipModeActions.ts';
import { clipPlayback } from '../queue/clipPlayback.ts';
import { installEditorUndo } from './editorUndo.ts';
import { installExportedMarks } from './editRuns.ts';
import { editPieceTarget } from './pieceTarget.ts';
import { selectedClip } from './queue.ts';
import { useEditor } from './useEditor.ts';

export const editPlayback = clipPlayback('edit', useEditor, selectedClip);

/** Connects Edit to the undo, the keys and the timeline that all modes share. */
export function installEditMode(): void {
  installEditorUndo();
  installExportedMarks();
  installModeActions(
    'edit',
    clipModeActions({
      playback: editPlayback,
      // A function, so each call finds the clip selected at that moment.
      clipOnStage: () => selectedClip(useEditor.getState()),
      pieceTarget: editPieceTarget,
      whenEmpty: 'Add a video first',
    }),
  );
}
