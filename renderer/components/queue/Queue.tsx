/*
 * Lists the editor's queue, with a tile below for adding videos. Selection, removal and renewal go
 * through the editor store, read at the moment of the click, so a memoised row needs no callbacks
 * from its parent.
 */
import { memo } from 'react';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { NOT_READABLE } from '../../lib/queue/unreadable.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { addToQueue } from '../../store/queue/addVideos.ts';
import { removeVideo } from '../../store/queue/removeVideo.ts';
import { renewUnread } from '../../store/queue/renewReplaced.ts';
import { DropTile } from '../files/DropTile.tsx';
import { ClipList } from './ClipList.tsx';
import { ClipRow } from './ClipRow.tsx';
import { StateDot } from './StateDot.tsx';

/**
 * `clips` is passed as a function, so the removal can read the queue as it stands whenever it
 * asks, not just as it was at the click.
 */
const removeClip = (id: string): void =>
  removeVideo('edit', id, { ...useEditor.getState(), clips: () => useEditor.getState().queue });

/** Drawn anew only when its own clip changes. */
const QueueRow = memo(function QueueRow({ clip, selected }: { clip: QueueClip; selected: boolean }) {
  const { id, path, name, durationSec, status } = clip;
  const isDone = status === 'rendered';
  // A duration of 0 counts as unreadable and wins over "rendered": such a clip gets the failed dot
  // even if its status says otherwise.
  const isReadable = durationSec > 0;
  return (
    <ClipRow
      path={path}
      name={name}
      label={`Select ${name}`}
      selected={selected}
      done={isDone}
      status={
        <>
          <StateDot state={!isReadable ? 'failed' : isDone ? 'done' : 'ready'} />
          {fmtDuration(durationSec)} · {!isReadable ? NOT_READABLE : isDone ? 'Exported' : 'Ready'}
        </>
      }
      onSelect={() => {
        useEditor.getState().selectClip(id);
        // Runs after the selection and isn't waited for, so the row is selected at once. The state
        // is read again to include that selection.
        void renewUnread(clip, useEditor.getState());
      }}
      onRemove={() => removeClip(id)}
      removeLabel={`Remove ${name} from the queue`}
    />
  );
});

/**
 * Waits for the adding to finish but drops its result, as the tile expects none.
 */
const addVideos = async (paths: string[]): Promise<void> => void (await addToQueue(paths));

/** The clips that are edited and exported one at a time. */
export function Queue() {
  const queue = useEditor((state) => state.queue);
  const selectedId = useEditor((state) => state.selectedClipId);
  return (
    <ClipList
      label="Videos"
      clips={queue}
      selectedId={selectedId}
      row={(clip) => <QueueRow key={clip.id} clip={clip} selected={clip.id === selectedId} />}
    >
      <DropTile size="compact" label="Add videos" onPaths={addVideos} />
    </ClipList>
  );
}
