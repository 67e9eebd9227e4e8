import type { LayoutMode } from '../../lib/framing/layoutKeys.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { useLayoutDoc } from './useLayoutDoc.ts';

/** Lets a mode's undo reach the framing on screen, whose key `shownKey` gives. */
export function installLayoutUndo(mode: LayoutMode, shownKey: () => string | null): void {
  const prefix = `${mode}:`;
  const layouts = useLayoutDoc.getState;
  const clearFuture = () => layouts().clearAllFutures(prefix);
  registerUndoDomain(mode, {
    id: `${mode}-layout`,
    getHistory: () => layouts().byClip[shownKey() ?? ''] ?? null,
    undo: () => layouts().undo(shownKey() ?? ''),
    redo: () => layouts().redo(shownKey() ?? ''),
    clearFuture,
    fold: (mark, label, group) => layouts().foldSince(prefix, mark, label, group),
    undoGroup: (group) => layouts().undoGroup(prefix, group),
    redoGroup: (group) => layouts().redoGroup(prefix, group),
  });
  // A push spares its own domain. Without this second one, another clip's abandoned steps could still be redone.
  registerUndoDomain(mode, {
    id: `${mode}-layout-linear-redo`,
    getHistory: () => null,
    undo() {},
    redo() {},
    clearFuture,
  });
}
