import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { UndoRedo } from '../../components/actions/UndoRedo.tsx';
import { CameraWall } from '../../components/multicam/CameraWall.tsx';
import { MulticamCameras } from '../../components/multicam/MulticamCameras.tsx';
import { MulticamDrop } from '../../components/multicam/MulticamDrop.tsx';
import { EditorShell } from '../../components/shell/EditorShell.tsx';
import { TranscriptEmpty } from '../../components/transcript/TranscriptEmpty.tsx';
import { idleMode } from '../../lib/modes/idleMode.ts';
import { installModeActions } from '../../lib/modes/modeActions.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import type { ModeRecord } from './modeRecord.ts';

const missing = (): string =>
  useMulticam.getState().cameras.length < MULTICAM_MIN_CAMERAS
    ? 'Drop your cameras first'
    : 'These cameras have no cut yet';

const install = (): void => installModeActions('multicam', { ...idleMode(missing), withoutOverlays: true });

function Screen() {
  const count = useMulticam((state) => state.cameras.length);
  return (
    <EditorShell
      step="multicam"
      left={count > 0 ? <TranscriptEmpty text="These cameras have no transcript yet." /> : null}
      leftTabs={{ label: 'Cameras', count, content: <MulticamCameras /> }}
      centre={count < MULTICAM_MIN_CAMERAS ? <MulticamDrop /> : <CameraWall />}
      right={null}
    />
  );
}

export const multicam: ModeRecord = { install, Screen, ActionBar: UndoRedo };
