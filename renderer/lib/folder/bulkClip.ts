import type { QueueClip } from '../queue/queueClip.ts';
import type { RunStatus } from '../runs/runStatus.ts';

/** One video of the Folder batch. */
export interface BulkClip extends Pick<QueueClip, 'trim' | 'pieces' | 'wordEdits'> {
  id: string;
  path: string;
  name: string;
  /** 0 when it can't be read. */
  durationSec: number;
  outputPath: string;
  /** Where the user put the video, having been asked about a file that lies there. Another row may have that place. */
  chosenPath?: string;
  status: RunStatus;
  /** 0 to 1. */
  pct: number;
  /** The engine's last stage key. */
  stage: string;
  error?: string;
}

/** The batch passes over a video that can't be read: its export could only fail. */
export const readableClips = <Clip extends Pick<BulkClip, 'durationSec'>>(clips: readonly Clip[]): Clip[] =>
  clips.filter(({ durationSec }) => durationSec > 0);

export interface StagedClips {
  clips: readonly BulkClip[];
  selectedClipId: string | null;
  /** After a project opened without previews: showing the first clip would transcribe it unasked. */
  noStageClip?: boolean;
}

/** The clip on stage: the selected one, else the first. */
export const selectedBulkClip = ({ clips, selectedClipId, noStageClip }: StagedClips): BulkClip | null =>
  clips.find(({ id }) => id === selectedClipId) ?? (noStageClip ? null : (clips[0] ?? null));
