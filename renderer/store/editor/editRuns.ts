import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import { useEditor } from './useEditor.ts';

/** Which clip each running Edit export makes. */
const clipOfRun = new Map<string, string>();

/** Called when an Edit export has started: its clip shows as exported once the run is done. */
export const noteEditRun = (runId: string, clipId: string): void => void clipOfRun.set(runId, clipId);

export function settleEditRun(event: EngineEvent): void {
  const clipId = clipOfRun.get(event.runId);
  clipOfRun.delete(event.runId);
  if (clipId !== undefined && event.type === 'done') useEditor.getState().markRendered(clipId);
}
