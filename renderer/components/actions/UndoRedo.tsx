/*
 * Draws the undo and redo buttons for the editor's current mode. Titles, availability and presses
 * all come from functions that take that mode, while a subscription to the undo router keeps the
 * pair up to date.
 */
import { useSyncExternalStore } from 'react';
import { canRedo, canUndo, undoRouterStore } from '../../lib/undo/undoRouter.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { pressRedo, pressUndo, redoTitle, undoTitle } from '../../store/shell/undoMessages.ts';
import { Button } from '../controls/Button.tsx';
import { IconRedo, IconUndo } from '../controls/Icons.tsx';
import styles from './UndoRedo.module.css';

/** They stay pressable when there is nothing: a press then says where there is something. */
export function UndoRedo() {
  const mode = useEditor((state) => state.mode);
  // The snapshot itself isn't needed. Subscribing makes the component render again when it
  // changes; `canUndo`, `canRedo` and the titles are plain reads during render and would go stale
  // without it.
  useSyncExternalStore(undoRouterStore.subscribe, undoRouterStore.getSnapshot);
  return (
    <fieldset className={styles.pair} aria-label="Undo and redo" data-steps>
      <Button
        look="icon"
        aria-label="Undo"
        title={undoTitle(mode)}
        aria-disabled={!canUndo(mode) || undefined}
        onClick={() => pressUndo(mode)}
      >
        <IconUndo size={14} />
      </Button>
      <Button
        look="icon"
        aria-label="Redo"
        title={redoTitle(mode)}
        aria-disabled={!canRedo(mode) || undefined}
        onClick={() => pressRedo(mode)}
      >
        <IconRedo size={14} />
      </Button>
    </fieldset>
  );
}
