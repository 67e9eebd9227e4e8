import { clipDockState } from '../queue/clipDockState.ts';
import { type DockStatus, quiet } from '../timeline/dockStatus.ts';
import type { BulkClip } from './bulkClip.ts';

export function folderDockState(clipCount: number, onStage: BulkClip | null, rendering: boolean): DockStatus {
  if (clipCount === 0) return quiet('no-source', 'Add a folder of videos to fill the queue.');
  return onStage
    ? clipDockState(onStage, rendering)
    : quiet('no-source', 'Pick a video in the queue to trim it.');
}
