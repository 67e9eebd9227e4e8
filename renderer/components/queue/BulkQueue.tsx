import { memo } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import { NOT_READABLE } from '../../lib/clips/unreadable.ts';
import type { BulkClip } from '../../lib/folder/bulkClip.ts';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { basename } from '../../lib/format/basename.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { ingestBulk } from '../../store/addVideos.ts';
import { removeWithUndo } from '../../store/removeWithUndo.ts';
import { useBulk } from '../../store/useBulk.ts';
import { Button } from '../controls/Button.tsx';
import { DropTile } from '../files/DropTile.tsx';
import styles from './BulkQueue.module.css';
import { ClipList } from './ClipList.tsx';
import { ClipRow } from './ClipRow.tsx';
import { StateDot } from './StateDot.tsx';

const STATUS_LABEL: Readonly<Record<BulkClip['status'], string>> = {
  queued: 'Waiting',
  running: 'Exporting',
  done: 'Done',
  failed: 'Failed',
  cancelled: 'Cancelled',
};

const removeClip = (id: string): void => removeWithUndo(useBulk.getState().clips, id, useBulk.getState());

async function chooseDestination({ id, outputPath }: BulkClip): Promise<void> {
  const chosen = await lumvex().pickSavePath(outputPath);
  if (chosen) useBulk.getState().setOutputPath(id, chosen);
}

const BulkRow = memo(function BulkRow({ clip, selected }: { clip: BulkClip; selected: boolean }) {
  const { id, path, name, durationSec, status, outputPath } = clip;
  const isReadable = durationSec > 0;
  return (
    <ClipRow
      path={path}
      name={name}
      label={`Select ${name}`}
      title="Select this clip"
      selected={selected}
      done={status === 'done'}
      status={
        <>
          <StateDot
            state={!isReadable ? 'failed' : status === 'done' || status === 'failed' ? status : 'ready'}
          />
          {fmtDuration(durationSec)} · {isReadable ? STATUS_LABEL[status] : NOT_READABLE}
        </>
      }
      onSelect={() => useBulk.getState().selectClip(id)}
      onRemove={() => removeClip(id)}
      removeLabel={`Remove ${name}`}
    >
      <Button
        look="link"
        className={styles.destination}
        title={outputPath}
        onClick={() => void chooseDestination(clip)}
      >
        Saves as {basename(outputPath)}
      </Button>
    </ClipRow>
  );
});

/** The videos of the Folder batch. */
export function BulkQueue() {
  const clips = useBulk((state) => state.clips);
  const onStage = useBulk((state) => selectedBulkClip(state)?.id);
  return (
    <ClipList
      label="Videos of the folder"
      clips={clips}
      selectedId={onStage}
      rowPx={74}
      row={(clip) => <BulkRow key={clip.id} clip={clip} selected={clip.id === onStage} />}
    >
      <DropTile size="compact" label="Add clips" onPaths={ingestBulk} />
    </ClipList>
  );
}
