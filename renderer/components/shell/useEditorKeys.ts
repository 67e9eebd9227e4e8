import { handleEditorKey } from '../../lib/keys/editorKeys.ts';
import { restorePreviousInputModality } from '../../lib/keys/inputModality.ts';
import { matchShortcut } from '../../lib/keys/matchShortcut.ts';
import { handleScreenKey, modalHoldsKeys } from '../../lib/keys/modalKeys.ts';
import { EXTRA_WINDOW_KEYS } from '../../lib/menu/menuKeys.ts';
import { modeActions } from '../../lib/modes/modeActions.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { modalsOpen } from '../../store/shell/modalsOpen.ts';
import { getToast, showToast } from '../../store/shell/toast.ts';
import { editorKeyDeps } from './editorKeyDeps.ts';
import { useWindowKeys } from './useWindowKeys.ts';

/** These do their work, or rightly nothing, whatever is on stage. */
const NEED_NO_STAGE = new Set(['shortcuts', 'undo', 'redo', 'clear-selection']);

const STEPS = new Set(['nudge-back', 'nudge-fwd']);

/** Delete belongs to whatever has the focus. Asked late: another listener of the window may still take it. */
const explainDelete = (event: KeyboardEvent): void =>
  void setTimeout(() => {
    // One press too many must not take away the offer to undo the one before.
    if (!event.defaultPrevented && !getToast()?.action) showToast('Click what you want to delete first');
  });

function onEditorKey(event: KeyboardEvent): void {
  const { mode } = useEditor.getState();
  const id = matchShortcut(event, mode);
  if (modalHoldsKeys(modalsOpen(), id)) return;
  if (EXTRA_WINDOW_KEYS.includes(event.key)) explainDelete(event);
  if (id === null) return;
  const missing = NEED_NO_STAGE.has(id) ? null : modeActions(mode).missing?.();
  if (missing) {
    event.preventDefault();
    showToast(missing);
  } else if (!handleEditorKey(event, editorKeyDeps())) return;
  // This arrow didn't move the focus: the next Space must not press the button that was clicked last.
  if (STEPS.has(id)) restorePreviousInputModality();
}

/** The editor's keys, for as long as the editor is on screen. */
export const useEditorKeys = (): void => useWindowKeys(onEditorKey);

/** Escape, on the screens beside the editor. */
export const useScreenKeys = (leave: (() => void) | null): void =>
  useWindowKeys(leave && ((event) => void handleScreenKey(event, leave, modalsOpen())));
