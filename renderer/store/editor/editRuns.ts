import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { useEditor } from './useEditor.ts';

const EXPORTED_FIELDS = ['trim', 'pieces', 'wordEdits', 'zooms', 'title'] as const;

/** By run id: the clip as it was when its export started. */
const clipOfRun = new Map<string, QueueClip>();
/** By clip id: the same, of its last finished export. */
const lastExported = new Map<string, QueueClip>();

/** A clip shows as exported while it is as its last export made it, so also again after an undo. */
function markExportedClips(): void {
  if (lastExported.size === 0) return;
  const { queue, markRendered } = useEditor.getState();
  for (const clip of queue) {
    const exported = lastExported.get(clip.id);
    const isSame = !!exported && EXPORTED_FIELDS.every((field) => clip[field] === exported[field]);
    if (isSame !== (clip.status === 'rendered')) markRendered(clip.id, isSame);
  }
}

export const installExportedMarks = (): (() => void) =>
  useEditor.subscribe(({ queue }, before) => queue !== before.queue && markExportedClips());

export const noteEditRun = (runId: string, clip: QueueClip): void => void clipOfRun.set(runId, clip);

export function settleEditRun(event: EngineEvent): void {
  const clip = clipOfRun.get(event.runId);
  clipOfRun.delete(event.runId);
  if (!clip || event.type !== 'done') return;
  lastExported.set(clip.id, clip);
  markExportedClips();
}
