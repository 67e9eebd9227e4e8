import { useEditor } from '../../store/editor/useEditor.ts';
import { Segmented } from '../controls/Segmented.tsx';
import { BulkQueue } from './BulkQueue.tsx';
import styles from './EditLeftColumn.module.css';
import { Queue } from './Queue.tsx';

const VARIANTS = [
  { key: 'edit', label: 'One clip', hint: 'Work on one clip' },
  { key: 'bulk', label: 'Folder', hint: 'Work on a whole folder' },
] as const;

/** The working set of Edit and Folder, with the switch between them. */
export function EditLeftColumn() {
  const isFolder = useEditor((state) => state.mode === 'bulk');
  const setMode = useEditor((state) => state.setMode);
  return (
    <>
      <div className={styles.head}>
        <Segmented
          fill
          label="What to work on"
          segments={VARIANTS}
          value={isFolder ? 'bulk' : 'edit'}
          onPick={setMode}
        />
      </div>
      {isFolder ? <BulkQueue /> : <Queue />}
    </>
  );
}
