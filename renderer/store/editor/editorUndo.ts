import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { listSteps } from '../queue/listSteps.ts';
import { editorSteps } from './clipEdits.ts';
import { useEditor } from './useEditor.ts';

/** Lets the undo of Edit reach the edits of its clips. */
export function installEditorUndo(): void {
  registerUndoDomain('edit', editorSteps(useEditor.setState, useEditor.getState));
  registerUndoDomain('edit', listSteps.edit.domain);
}
