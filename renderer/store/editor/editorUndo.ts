import { foldSince } from '../../lib/undo/history.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { EDITOR_DOMAIN } from './clipEdits.ts';
import { useEditor } from './useEditor.ts';

/** Lets the undo of Edit reach the edits of its clips. */
export function installEditorUndo(): void {
  const history = () => useEditor.getState().history;
  const undo = () => useEditor.getState().undoEditor();
  const redo = () => useEditor.getState().redoEditor();
  registerUndoDomain('edit', {
    id: EDITOR_DOMAIN,
    getHistory: history,
    undo,
    redo,
    clearFuture() {
      if (history().future.length > 0) useEditor.setState({ history: { ...history(), future: [] } });
    },
    fold(mark, label, group) {
      const folded = foldSince(history(), mark, label, group);
      if (folded !== history()) useEditor.setState({ history: folded });
    },
    undoGroup(group) {
      if (history().past.at(-1)?.group !== group) return false;
      undo();
      return true;
    },
    redoGroup(group) {
      if (history().future[0]?.group !== group) return false;
      redo();
      return true;
    },
  });
}
