import type { QueueClip } from '../queue/queueClip.ts';

/** One video of the Folder batch. */
export interface BulkClip extends Pick<QueueClip, 'trim' | 'pieces' | 'wordEdits'> {
  id: string;
  path: string;
  name: string;
  /** 0 when it can't be read. */
  durationSec: number;
  outputPath: string;
  status: 'queued' | 'running' | 'done' | 'failed' | 'cancelled';
}

export interface StagedClips {
  clips: readonly BulkClip[];
  selectedClipId: string | null;
}

/** The clip on stage: the selected one, else the first. */
export const selectedBulkClip = ({ clips, selectedClipId }: StagedClips): BulkClip | null =>
  clips.find(({ id }) => id === selectedClipId) ?? clips[0] ?? null;
