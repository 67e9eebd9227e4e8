import type { ProjectMode } from '../../shared/records/projectFile.ts';
import { ClipsDrop } from '../components/clips/ClipsDrop.tsx';
import { EditDropTile } from '../components/files/EditDropTile.tsx';
import { CameraWall } from '../components/multicam/CameraWall.tsx';
import { MulticamCameras } from '../components/multicam/MulticamCameras.tsx';
import { MulticamDrop } from '../components/multicam/MulticamDrop.tsx';
import { EditLeftColumn } from '../components/queue/EditLeftColumn.tsx';
import type { EditorShellProps } from '../components/shell/EditorShell.tsx';
import { BulkPreview, EditPreview } from '../components/stage/Preview.tsx';
import { StylePanel } from '../components/style/StylePanel.tsx';
import { TimelineDock } from '../components/timeline/TimelineDock.tsx';
import { EditTranscript, FolderTranscript } from '../components/transcript/EditTranscript.tsx';
import { TranscriptEmpty } from '../components/transcript/TranscriptEmpty.tsx';
import { selectedBulkClip } from '../lib/folder/bulkClip.ts';
import { MULTICAM_MIN_CAMERAS } from '../lib/multicam/cameraRig.ts';
import type { PreviewEntry } from '../lib/queue/previewEntry.ts';
import { useEditor } from '../store/editor/useEditor.ts';
import { useBulk } from '../store/folder/useBulk.ts';
import { useMulticam } from '../store/multicam/useMulticam.ts';
import { usePreview } from '../store/previews/usePreview.ts';

/** What a mode puts into the editor's columns, its centre and its dock. */
type ModeScreen = Omit<EditorShellProps, 'step'>;

const hasWords = (preview: PreviewEntry | undefined): boolean => !!preview?.words.length;

function useEditScreen(): ModeScreen {
  const count = useEditor((state) => state.queue.length);
  const selectedId = useEditor((state) => state.selectedClipId);
  return {
    left: <EditTranscript />,
    hasTranscript: usePreview(({ byClip }) => hasWords(byClip[selectedId ?? ''])),
    leftTabs: { label: 'Videos', count, content: <EditLeftColumn /> },
    centre: count > 0 ? <EditPreview /> : <EditDropTile />,
    right: <StylePanel />,
    rightLabel: 'Style',
    timeline: <TimelineDock key="edit" mode="edit" />,
  };
}

function useFolderScreen(): ModeScreen {
  const count = useBulk((state) => state.clips.length);
  const onStage = useBulk((state) => selectedBulkClip(state)?.id);
  return {
    left: <FolderTranscript />,
    hasTranscript: usePreview(({ byClip }) => hasWords(byClip[onStage ?? ''])),
    leftTabs: { label: 'Videos', count, content: <EditLeftColumn /> },
    centre: <BulkPreview />,
    right: <StylePanel />,
    rightLabel: 'Style',
    timeline: <TimelineDock key="bulk" mode="bulk" />,
  };
}

function useMulticamScreen(): ModeScreen {
  const count = useMulticam((state) => state.cameras.length);
  return {
    left: count > 0 ? <TranscriptEmpty text="These cameras have no transcript yet." /> : null,
    leftTabs: { label: 'Cameras', count, content: <MulticamCameras /> },
    centre: count < MULTICAM_MIN_CAMERAS ? <MulticamDrop /> : <CameraWall />,
    right: null,
  };
}

const clips: ModeScreen = {
  left: null,
  centre: <ClipsDrop />,
  right: <StylePanel />,
  rightLabel: 'Style',
};

/** Which screen a mode has. */
export function useModeScreen(mode: ProjectMode): ModeScreen {
  const screens: Record<ProjectMode, ModeScreen> = {
    edit: useEditScreen(),
    bulk: useFolderScreen(),
    multicam: useMulticamScreen(),
    clips,
    street: clips,
  };
  return screens[mode];
}
