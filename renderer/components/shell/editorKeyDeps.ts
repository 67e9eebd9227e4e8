/*
 * Gathers what handleEditorKey needs to act on one key press: the current mode's own actions, the
 * commands that every mode shares, and the state of the stage.
 */
import type { EditorKeyDeps } from '../../lib/keys/editorKeys.ts';
import { modeActions, transportFor } from '../../lib/modes/modeActions.ts';
import { getDockNudge, getDockZoom } from '../../lib/player/dockControls.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { showToast } from '../../store/shell/toast.ts';
import { redoWithMessage, undoWithMessage } from '../../store/shell/undoMessages.ts';
import { useShortcutsSheet } from '../../store/shell/useShortcutsSheet.ts';

/** Read anew at every press, so that no key acts on what was selected before. */
export function editorKeyDeps(): EditorKeyDeps {
  // Read with getState because a window listener calls this, outside rendering, where hooks can't
  // be used.
  const { mode, stageSel, selectStage } = useEditor.getState();
  // The mode's keys are spread first, so a shared entry of the same name wins.
  return {
    ...modeActions(mode).keys(),
    mode,
    openShortcuts: useShortcutsSheet.getState().toggle,
    announce: showToast,
    transportFor,
    undo: undoWithMessage,
    redo: redoWithMessage,
    zoom: getDockZoom(),
    nudge: getDockNudge(),
    stage: modeActions(mode).withoutOverlays
      ? null
      : { selected: stageSel !== null, clear: () => selectStage(null) },
  };
}
