/*
 * Lists the clips of the folder batch from the bulk store, with a tile below for adding more. Rows
 * get their clip as a prop but act through the store's current state, so selecting or removing
 * never works on an outdated list.
 */
import { memo } from 'react';
import { type BulkClip, selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { NOT_READABLE } from '../../lib/queue/unreadable.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { ingestBulk } from '../../store/queue/addVideos.ts';
import { removeWithUndo } from '../../store/queue/removeWithUndo.ts';
import { DropTile } from '../files/DropTile.tsx';
import { ClipList } from './ClipList.tsx';
import { ClipRow } from './ClipRow.tsx';
import { StateDot } from './StateDot.tsx';

/**
 * Typed over the full set of statuses, so a new one won't compile until it has a label.
 */
const STATUS_LABEL: Readonly<Record<BulkClip['status'], string>> = {
  queued: 'Waiting',
  running: 'Exporting',
  done: 'Done',
  failed: 'Failed',
  cancelled: 'Cancelled',
};

const removeClip = (id: string): void => removeWithUndo(useBulk.getState().clips, id, useBulk.getState());

/**
 * Memoised: a change of selection redraws just the row that loses it and the row that gains it.
 */
const BulkRow = memo(function BulkRow({ clip, selected }: { clip: BulkClip; selected: boolean }) {
  const { id, path, name, durationSec, status } = clip;
  // A duration of 0 marks a file that couldn't be read, and it outranks the status in both dot and
  // text. Waiting, running and cancelled clips share the "ready" dot.
  const isReadable = durationSec > 0;
  return (
    <ClipRow
      path={path}
      name={name}
      label={`Select ${name}`}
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
    />
  );
});

/** The videos of the Folder batch. */
export function BulkQueue() {
  const clips = useBulk((state) => state.clips);
  // Selects the id rather than the clip, so progress on the selected clip alone doesn't change
  // this value.
  const onStage = useBulk((state) => selectedBulkClip(state)?.id);
  return (
    <ClipList
      label="Videos of the folder"
      clips={clips}
      selectedId={onStage}
      row={(clip) => <BulkRow key={clip.id} clip={clip} selected={clip.id === onStage} />}
    >
      <DropTile size="compact" label="Add clips" onPaths={ingestBulk} />
    </ClipList>
  );
}
