import { type DockStatus, quiet, ready } from '../timeline/dockStatus.ts';
import { UNREADABLE } from './unreadable.ts';

/** The dock's state for a clip on stage. A clip joins its list with its length, so 0 means that it can't be read. */
export const clipDockState = (clip: { durationSec: number }, rendering: boolean): DockStatus =>
  clip.durationSec > 0 ? ready(rendering ? 'Exporting…' : null) : quiet('no-source', UNREADABLE);

export const editDockState = (clip: { durationSec: number } | null, rendering: boolean): DockStatus =>
  clip
    ? clipDockState(clip, rendering)
    : quiet('no-source', 'Add a video to give this timeline something to show.');
