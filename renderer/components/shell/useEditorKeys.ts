import { handleEditorKey } from '../../lib/keys/editorKeys.ts';
import { takeBackNote } from '../../lib/keys/inputModality.ts';
import { matchShortcut } from '../../lib/keys/matchShortcut.ts';
import { handleScreenKey, modalHoldsKeys } from '../../lib/keys/modalKeys.ts';
import { useWindowKeys } from '../../lib/keys/useWindowKeys.ts';
import { modeActions } from '../../lib/modes/modeActions.ts';
import { modalsOpen } from '../../store/modalsOpen.ts';
import { showToast } from '../../store/toast.ts';
import { useEditor } from '../../store/useEditor.ts';
import { editorKeyDeps } from './editorKeyDeps.ts';

/** These do their work, or rightly nothing, whatever is on stage. */
const NEED_NO_STAGE = new Set(['shortcuts', 'undo', 'redo', 'clear-selection']);

const STEPS = new Set(['nudge-back', 'nudge-fwd']);

function onEditorKey(event: KeyboardEvent): void {
  const { mode } = useEditor.getState();
  const id = matchShortcut(event, mode);
  if (id === null || modalHoldsKeys(modalsOpen(), id)) return;
  const missing = NEED_NO_STAGE.has(id) ? null : modeActions(mode).missing?.();
  if (!missing) {
    if (handleEditorKey(event, editorKeyDeps()) && STEPS.has(id)) takeBackNote();
    return;
  }
  event.preventDefault();
  showToast(missing);
}

/** The editor's keys, for as long as the editor is on screen. */
export const useEditorKeys = (): void => useWindowKeys(onEditorKey);

/** Escape, on the screens beside the editor. */
export const useScreenKeys = (leave: (() => void) | null): void =>
  useWindowKeys(leave && ((event) => void handleScreenKey(event, leave, modalsOpen())));
