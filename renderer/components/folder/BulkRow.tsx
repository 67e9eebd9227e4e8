/*
 * Draws one video of the batch as a row: status and price, the place it will be saved to, export
 * progress and the error if there is one. The clip comes in as a prop, while quotes, blocking
 * reasons and the running flag are read from the bulk store. While a batch runs, a row can still
 * be selected, but it can't be removed, and its destination can't be changed.
 */
import { memo } from 'react';
import { lumvex } from '../../../bridge/client.ts';
import type { BulkClip } from '../../lib/folder/bulkClip.ts';
import { basename } from '../../lib/format/basename.ts';
import { fmtDuration } from '../../lib/format/fmtDuration.ts';
import { plural } from '../../lib/format/plural.ts';
import { NOT_READABLE } from '../../lib/queue/unreadable.ts';
import { STATUS_LABEL } from '../../lib/runs/runStatus.ts';
import { EXPORT_STAGES, stageLabel } from '../../lib/runs/stages.ts';
import { removeBulkVideo } from '../../store/folder/bulkMode.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { renewUnread } from '../../store/queue/renewReplaced.ts';
import { ClipRow } from '../queue/ClipRow.tsx';
import { StateDot } from '../queue/StateDot.tsx';
import styles from './BulkQueue.module.css';

/** A failed row has room for three lines of its reason. */
export const bulkRowPx = ({ error }: BulkClip): number => (error ? 126 : 76);

/**
 * A dismissed picker yields no path, and the clip then keeps the destination it had.
 */
async function chooseDestination({ id, outputPath }: BulkClip): Promise<void> {
  const chosen = await lumvex().pickSavePath(outputPath);
  if (chosen) useBulk.getState().setOutputPath(id, chosen);
}

function StatusText({ clip: { id, durationSec, status, stage } }: { clip: BulkClip }) {
  const quote = useBulk(({ quotes }) => quotes[id]);
  const block = useBulk(({ quoteBlocks }) => quoteBlocks[id]);
  // A queued clip with a length of zero counts as one that couldn't be read. It gets the failed
  // dot and no price.
  const isUnreadable = status === 'queued' && durationSec === 0;
  // A blocking reason takes the place of the price. The dash stands for a quote that hasn't
  // arrived; a quote of 0 is still shown as a price.
  const price = block ?? (quote === undefined ? '—' : `−${plural(quote, 'token', 'tokens')}`);
  const parts = isUnreadable ? [NOT_READABLE] : [STATUS_LABEL[status], status === 'queued' && price];
  // Beside the length and the status it would be cut off.
  const step = status === 'running' && stageLabel(EXPORT_STAGES, stage);
  const isFailed = isUnreadable || status === 'failed';
  return (
    <>
      <StateDot state={isFailed ? 'failed' : status === 'done' ? 'done' : 'ready'} />
      {step || (
        <>
          <span className={styles.length}>{fmtDuration(durationSec)} · </span>
          {parts.filter(Boolean).join(' · ')}
        </>
      )}
    </>
  );
}

/**
 * With memo, a change to one clip renders only the rows whose clip or selection changed, as long
 * as the store keeps the other clip objects.
 */
export const BulkRow = memo(function BulkRow({ clip, selected }: { clip: BulkClip; selected: boolean }) {
  const { id, path, name, status, pct, outputPath, error } = clip;
  const isBatchRunning = useBulk((state) => state.running);
  const block = useBulk(({ quoteBlocks }) => quoteBlocks[id]);
  const isDone = status === 'done';
  return (
    <ClipRow
      path={path}
      name={name}
      label={`Select ${name}`}
      title={block ?? 'Select this clip'}
      selected={selected}
      done={isDone}
      status={<StatusText clip={clip} />}
      onSelect={() => {
        useBulk.getState().selectClip(id);
        // Selecting comes first and doesn't wait for the renewal, which is skipped during a batch.
        if (!isBatchRunning) void renewUnread(clip, useBulk.getState());
      }}
      onRemove={isBatchRunning ? null : () => removeBulkVideo(id)}
      removeLabel={`Remove ${name}`}
    >
      <button
        type="button"
        className={styles.destination}
        title={isDone ? 'Show in folder' : outputPath}
        disabled={isBatchRunning && !isDone}
        onClick={() => void (isDone ? lumvex().showItemInFolder(outputPath) : chooseDestination(clip))}
      >
        Saves as {basename(outputPath)}
      </button>
      {(status === 'running' || isDone) && (
        <progress
          className={styles.progress}
          data-status={status}
          aria-label={`Export of ${name}`}
          value={pct}
        />
      )}
      {error && (
        <span className={styles.error} title={error}>
          {error}
        </span>
      )}
    </ClipRow>
  );
});
