import type { LayoutMode } from '../../lib/framing/layoutKeys.ts';
import { registerUndoDomain, type Way } from '../../lib/undo/undoRouter.ts';
import { useLayoutDoc } from './useLayoutDoc.ts';

/**
 * Lets a mode's undo reach its framings. The newest step of all of them counts, also when another clip or interview has
 * come on screen since: else an undo would spare the framing and take back something older.
 */
export function installLayoutUndo(mode: LayoutMode): void {
  const prefix = `${mode}:`;
  const layouts = useLayoutDoc.getState;

  function newest(way: Way) {
    let found: { key: string; seq: number } | null = null;
    for (const [key, { past, future }] of Object.entries(layouts().byClip)) {
      const step = key.startsWith(prefix) ? (way === 'undo' ? past.at(-1) : future[0]) : undefined;
      if (step && (!found || step.seq > found.seq)) found = { key, seq: step.seq };
    }
    return found?.key ?? '';
  }

  const clearFuture = () => layouts().clearAllFutures(prefix);
  registerUndoDomain(mode, {
    id: `${mode}-layout`,
    getHistory: () => ({
      past: layouts().byClip[newest('undo')]?.past ?? [],
      future: layouts().byClip[newest('redo')]?.future ?? [],
    }),
    undo: () => layouts().undo(newest('undo')),
    redo: () => layouts().redo(newest('redo')),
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
