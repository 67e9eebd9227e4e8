import { routeDrop } from '../../lib/files/routeDrop.ts';
import { editDurationBlock } from '../../lib/jobs/exportFigures.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { useMulticam } from '../../store/multicam/useMulticam.ts';
import { addToQueue, ingestBulk } from '../../store/queue/addVideos.ts';
import { showToast } from '../../store/shell/toast.ts';
import { DropTile } from './DropTile.tsx';
import { EmptyScreen } from './EmptyScreen.tsx';
import { FolderIcon } from './FileIcons.tsx';

async function takeFolder(paths: readonly string[]): Promise<void> {
  useEditor.getState().setMode('bulk');
  await ingestBulk(paths);
}

async function takeClip(paths: readonly string[], hadFolder: boolean): Promise<void> {
  if (hadFolder) return takeFolder(paths);
  if (routeDrop(paths) === 'multicam') {
    useMulticam.getState().setCameras(paths);
    useEditor.getState().setMode('multicam');
    return;
  }
  const lengths = await addToQueue(paths);
  if (lengths.some(editDurationBlock))
    showToast('Longer than 5 minutes — trim it down before exporting.', { tone: 'warn' });
}

export const FolderTile = () => (
  <DropTile
    folder
    label="Drop a folder of clips"
    note="Style and export a whole batch, one after another"
    icon={<FolderIcon size={20} />}
    onPaths={takeFolder}
  />
);

/** Edit without a clip. */
export const EditDropTile = () => (
  <EmptyScreen>
    <DropTile label="Drop a clip" note="Style and export one clip" onPaths={takeClip} />
    <FolderTile />
  </EmptyScreen>
);
