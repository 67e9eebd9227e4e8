import { handleEditorKey } from '../../lib/keys/editorKeys.ts';
import { matchShortcut } from '../../lib/keys/matchShortcut.ts';
import { handleScreenKey, modalHoldsKeys } from '../../lib/keys/modalKeys.ts';
import { useWindowKeys } from '../../lib/keys/useWindowKeys.ts';
import { modalsOpen } from '../../store/modalsOpen.ts';
import { useEditor } from '../../store/useEditor.ts';
import { editorKeyDeps } from './editorKeyDeps.ts';

function onEditorKey(event: KeyboardEvent): void {
  const id = matchShortcut(event, useEditor.getState().mode);
  if (!modalHoldsKeys(modalsOpen(), id)) handleEditorKey(event, editorKeyDeps());
}

/** The editor's keys, for as long as the editor is on screen. */
export const useEditorKeys = (): void => useWindowKeys(onEditorKey);

/** Escape, on the screens beside the editor. */
export const useScreenKeys = (leave: (() => void) | null): void =>
  useWindowKeys(leave && ((event) => void handleScreenKey(event, leave, modalsOpen())));
