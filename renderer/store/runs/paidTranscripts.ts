import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PreviewWord } from '../../../shared/records/words.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { useAuth } from '../account/useAuth.ts';
import { usePreview } from '../previews/usePreview.ts';

/** For a recording whose transcript is unpaid in Clips, what to do once an export has paid for it. */
type UnpaidSource = (path: string) => (() => void) | null;

let unpaidSource: UnpaidSource = () => null;
/** What each running export pays for. */
const charged = new Map<string, () => void>();

/** Transcripts whose project was closed before the export that paid for them had ended. */
const paidLater = new Map<string, Span>();

const keyOf = (words: readonly PreviewWord[]): string =>
  JSON.stringify([useAuth.getState().user?.id, ...words]);

/** The stretch for which an export has paid, of a transcript that is unpaid in its project's file. */
export const paidSince = (words: readonly PreviewWord[]): Span | undefined =>
  paidLater.size > 0 ? paidLater.get(keyOf(words)) : undefined;

export function setUnpaidSource(source: UnpaidSource): void {
  unpaidSource = source;
}

/**
 * Called as an export of Edit or Folder starts. A transcript that came with another account's project is paid for
 * by the first export that is charged for it, and by no later one.
 */
export function trackExport(
  runId: string,
  { id, path, trim, keepAspect }: Pick<QueueClip, 'id' | 'path' | 'trim' | 'keepAspect'>,
  reusedTranscript: boolean,
): void {
  if (reusedTranscript) return;
  const preview = usePreview.getState().byClip[id];
  const restoredUnpaid = preview?.verbatim && !preview.paid ? preview.words : null;
  const payForSource = keepAspect ? unpaidSource(path) : null;
  if (!restoredUnpaid && !payForSource) return;
  const key = restoredUnpaid && keyOf(restoredUnpaid);
  charged.set(runId, () => {
    const { byClip, markPaid } = usePreview.getState();
    // The words may have been replaced while the export ran, or closed.
    if (trim && byClip[id]?.words === restoredUnpaid) markPaid(id, trim);
    else if (trim && key) paidLater.set(key, trim);
    payForSource?.();
  });
}

export function settleEditExport(event: EngineEvent): void {
  if (event.type === 'done') charged.get(event.runId)?.();
  charged.delete(event.runId);
}
