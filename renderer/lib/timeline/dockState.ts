/** Whether the dock can be used, and if not, what it says instead. */
export interface DockStatus {
  ready: boolean;
  hint: string | null;
}

const stateOf = (clip: object | null, emptyHint: string): DockStatus =>
  clip ? { ready: true, hint: null } : { ready: false, hint: emptyHint };

export const editDockState = (clip: object | null): DockStatus =>
  stateOf(clip, 'Add a video to give this timeline something to show.');

export const folderDockState = (clip: object | null): DockStatus =>
  stateOf(clip, 'Add a folder of videos to fill the queue.');
