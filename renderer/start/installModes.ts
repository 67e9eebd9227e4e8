import { idleMode } from '../lib/modes/idleMode.ts';
import { installModeActions } from '../lib/modes/modeActions.ts';
import { MULTICAM_MIN_CAMERAS } from '../lib/multicam/cameraRig.ts';
import { installEditMode } from '../store/editor/editMode.ts';
import { installBulkMode } from '../store/folder/bulkMode.ts';
import { useMulticam } from '../store/multicam/useMulticam.ts';

/** Connects every mode to the keys, the timeline and the undo that all modes share. */
export function installModes(): void {
  installEditMode();
  installBulkMode();
  installModeActions(
    'clips',
    idleMode(() => 'There are no clips here yet'),
  );
  installModeActions(
    'multicam',
    idleMode(() =>
      useMulticam.getState().cameras.length < MULTICAM_MIN_CAMERAS
        ? 'Drop your cameras first'
        : 'These cameras have no cut yet',
    ),
  );
}
