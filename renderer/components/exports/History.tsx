/*
 * Lists the items of the history store, each with a thumbnail and buttons to open it, find it in
 * its folder or take it off the list. Removing one item goes straight to the store, while clearing
 * them all runs as an account step that can be undone and redone.
 */
import { lumvex } from '../../../bridge/client.ts';
import { type HistoryItem, relTime } from '../../lib/exports/exportHistory.ts';
import { basename } from '../../lib/format/basename.ts';
import { plural } from '../../lib/format/plural.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useHistory } from '../../store/exports/useHistory.ts';
import { accountSteps } from '../../store/shell/accountSteps.ts';
import { showStepToast } from '../../store/shell/showStepToast.ts';
import { Button } from '../controls/Button.tsx';
import { ScreenFrame } from '../shell/ScreenFrame.tsx';
import styles from './History.module.css';
import { Thumb } from './Thumb.tsx';

/** A file that can't be opened is at least shown where it lies. */
async function open(path: string): Promise<void> {
  // A truthy result of openPath is taken as a failure, and only then is the folder shown.
  if (await lumvex().openPath(path)) await lumvex().showItemInFolder(path);
}

function clearAll(): void {
  // Shared by do and undo, so that undo restores what the latest do cleared. Say 3 items are
  // cleared and restored and a fourth is exported: a redo holds and clears 4, and the next undo
  // brings back 4.
  let { items } = useHistory.getState();
  accountSteps.run(UNDO_LABEL.exportsClear, {
    do() {
      // A redo also clears what was exported since.
      ({ items } = useHistory.getState());
      // Must follow the read above; the other way round, undo would have nothing to restore.
      useHistory.getState().clear();
    },
    undo: () => useHistory.getState().restore(items),
  });
  showStepToast(`Cleared ${plural(items.length, 'item', 'items')}`, { mode: useEditor.getState().mode });
}

function Row({ item: { id, path, at } }: { item: HistoryItem }) {
  return (
    <li>
      <Thumb path={path} />
      <span className={styles.text}>
        <strong title={path}>{basename(path)}</strong>
        <span>{relTime(at)}</span>
      </span>
      <Button onClick={() => void open(path)}>Open</Button>
      <Button look="link" onClick={() => void lumvex().showItemInFolder(path)}>
        Show in folder
      </Button>
      <Button look="link" onClick={() => useHistory.getState().remove(id)}>
        Remove
      </Button>
    </li>
  );
}

/** The exported videos, newest first. */
export function History({ onClose }: { onClose: () => void }) {
  // Subscribed, so the list follows removals, clearing and undo; the handlers read the store at
  // the moment of the press instead.
  const items = useHistory((state) => state.items);
  return (
    <ScreenFrame title="Exported videos" onClose={onClose}>
      {items.length === 0 ? (
        <p className={styles.empty}>No renders yet — your exports will show up here.</p>
      ) : (
        <>
          <ul className={styles.list}>
            {items.map((item) => (
              <Row key={item.id} item={item} />
            ))}
          </ul>
          <Button look="link" className={styles.clear} onClick={clearAll}>
            Clear all
          </Button>
        </>
      )}
    </ScreenFrame>
  );
}
