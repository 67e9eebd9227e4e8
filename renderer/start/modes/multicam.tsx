import { MulticamCameras } from '../../components/multicam/cameras/MulticamCameras.tsx';
import { MulticamDock } from '../../components/multicam/dock/MulticamDock.tsx';
import { MulticamActions } from '../../components/multicam/MulticamActions.tsx';
import { MulticamAlert } from '../../components/multicam/MulticamAlert.tsx';
import { MulticamStyle } from '../../components/multicam/MulticamStyle.tsx';
import { MulticamTranscript } from '../../components/multicam/MulticamTranscript.tsx';
import { MulticamView } from '../../components/multicam/MulticamView.tsx';
import { EditorShell } from '../../components/shell/EditorShell.tsx';
import { installMulticamMode } from '../../store/multicam/multicamMode.ts';
import { multicamProject } from '../../store/multicam/multicamProject.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import type { ModeRecord } from './modeRecord.ts';

function Screen() {
  const count = useMulticam((state) => state.cameras.length);
  return (
    <EditorShell
      step="multicam"
      left={count > 0 ? <MulticamTranscript /> : null}
      hasTranscript={useMulticam(({ analysis }) => !!analysis?.words.length)}
      leftTabs={{ label: 'Cameras', count, content: <MulticamCameras /> }}
      centre={<MulticamView />}
      right={<MulticamStyle />}
      rightLabel="Cut style"
      timeline={<MulticamDock />}
    />
  );
}

export const multicam: ModeRecord = {
  install: installMulticamMode,
  Screen,
  ActionBar: MulticamActions,
  Alert: MulticamAlert,
  project: multicamProject,
  runs: useMulticam.getState(),
};
