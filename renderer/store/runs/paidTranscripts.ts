import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { usePreview } from '../previews/usePreview.ts';

/** For a recording whose transcript is unpaid in Clips, what to do once an export has paid for it. */
type UnpaidSource = (path: string) => (() => void) | null;

let unpaidSource: UnpaidSource = () => null;
/** What each running export pays for. */
const charged = new Map<string, () => void>();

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
  charged.set(runId, () => {
    const { byClip, markPaid } = usePreview.getState();
    // The words may have been replaced while the export ran.
    if (trim && byClip[id]?.words === restoredUnpaid) markPaid(id, trim);
    payForSource?.();
  });
}

export function settleEditExport(event: EngineEvent): void {
  if (event.type === 'done') charged.get(event.runId)?.();
  charged.delete(event.runId);
}
