/*
 * Lists the videos of the batch, with a tile for adding more and, once there are any, a line of
 * counts above. Both components read the same bulk store, so the counts follow the clips as an
 * export changes their status. The cancelled count appears only above zero, and the cancel button
 * only during a run.
 */
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { countStatus } from '../../lib/runs/batch.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { ingestBulk } from '../../store/queue/addVideos.ts';
import { Button } from '../controls/Button.tsx';
import { DropTile } from '../files/DropTile.tsx';
import { ClipList } from '../queue/ClipList.tsx';
import styles from './BulkQueue.module.css';
import { BulkRow, bulkRowPx } from './BulkRow.tsx';

function Counts() {
  const clips = useBulk((state) => state.clips);
  const running = useBulk((state) => state.running);
  const failed = countStatus(clips, 'failed');
  const cancelled = countStatus(clips, 'cancelled');
  return (
    <div className={`${styles.counts} num`}>
      <span>{countStatus(clips, 'done')} done</span>
      <span>{countStatus(clips, 'running')} running</span>
      <span className={failed > 0 ? styles.bad : undefined}>{failed} failed</span>
      {cancelled > 0 && <span>{cancelled} cancelled</span>}
      {running && (
        <Button
          look="link"
          title="Stop the batch. Clips already exported are kept; anything reserved is handed back"
          onClick={useBulk.getState().cancelBatch}
        >
          Cancel all
        </Button>
      )}
    </div>
  );
}

/** The videos of the Folder batch. */
export function BulkQueue() {
  const clips = useBulk((state) => state.clips);
  // Selecting just the id keeps progress on the selected clip from being a second reason to
  // render. The id is undefined when no clip is selected, and then no row is marked.
  const onStage = useBulk((state) => selectedBulkClip(state)?.id);
  return (
    <>
      {clips.length > 0 && <Counts />}
      <ClipList
        label="Videos of the folder"
        clips={clips}
        selectedId={onStage}
        rowPx={bulkRowPx}
        row={(clip) => <BulkRow key={clip.id} clip={clip} selected={clip.id === onStage} />}
      >
        <DropTile size="compact" label="Add clips" onPaths={ingestBulk} />
      </ClipList>
    </>
  );
}
