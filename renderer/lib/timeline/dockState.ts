/** Whether the dock can be used, and if not, what it says instead. */
export interface DockStatus {
  ready: boolean;
  hint: string | null;
}

const READING = 'Reading how long this video is…';

export const editDockState = (clip: { durationSec: number } | null): DockStatus =>
  quietUntilRead(clip, 'Add a video to give this timeline something to show.');

export const folderDockState = (clip: { durationSec: number } | null): DockStatus =>
  quietUntilRead(clip, 'Add a folder of videos to fill the queue.');

function quietUntilRead(clip: { durationSec: number } | null, emptyHint: string): DockStatus {
  const hint = !clip ? emptyHint : clip.durationSec > 0 ? null : READING;
  return { ready: hint === null, hint };
}
