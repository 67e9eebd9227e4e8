/*
 * Offers the batch export for the Folder mode in an action bar. It gathers the queued clips, their
 * quotes and reasons for being blocked, and the token balance, then lets primaryAction turn them
 * into one action. Changes to the queue, the previews or speaker tracking ask the store for new
 * quotes. Pressing the button goes through the export offer, whose onGo is the store's start.
 */
import { useEffect } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { readableClips } from '../../lib/folder/bulkClip.ts';
import { countStatus, isBatchComplete } from '../../lib/runs/batch.ts';
import { primaryAction } from '../../lib/runs/primaryAction.ts';
import { batchCost } from '../../lib/runs/quotes.ts';
import { useAuth } from '../../store/account/useAuth.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { ActionBar } from '../actions/ActionBar.tsx';
import { useExportOffer } from '../actions/useExportOffer.ts';

const QUOTE_AFTER_MS = 300;

export function BulkActions() {
  // The filter builds a new array on each run. useShallow hands back the previous one while it
  // holds the same clips, so the effect below doesn't restart its timer on unrelated store
  // updates.
  const queued = useBulk(
    useShallow(({ clips }) => readableClips(clips).filter(({ status }) => status === 'queued')),
  );
  const working = useBulk(({ running, clips }) =>
    running ? `Exporting ${countStatus(clips, 'done')}/${readableClips(clips).length}` : null,
  );
  const isComplete = useBulk(({ clips }) => isBatchComplete(readableClips(clips)));
  const quotes = useBulk((state) => state.quotes);
  const quoteBlocks = useBulk((state) => state.quoteBlocks);
  const previews = usePreview((state) => state.byClip);
  const speakerTracking = useEditor((state) => state.speakerTracking);
  const balance = useAuth((state) => state.balance);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the store reads them; the prices depend on each.
  useEffect(() => {
    // A further change within the delay clears this timer, so a burst of edits ends in one
    // refresh.
    const timer = setTimeout(useBulk.getState().refreshQuotes, QUOTE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [queued, previews, speakerTracking]);

  const whenNone = isComplete ? 'Batch complete' : 'Add clips';
  // One blocked clip is enough to block the batch: the first reason found among the queued clips
  // is passed on.
  const action = primaryAction({
    working,
    blocked: queued.length === 0 ? whenNone : queued.map(({ id }) => quoteBlocks[id]).find(Boolean),
    offer: { label: `Export all ${queued.length}`, cost: batchCost(queued, quotes) },
    balance,
    explain:
      'Makes every queued clip into a finished video, a few at a time. Expect a minute or two per clip.',
  });
  const press = useExportOffer('bulk', action, { onGo: useBulk.getState().start });
  return <ActionBar estimate={`${queued.length} queued`} action={action} onPress={press} />;
}
