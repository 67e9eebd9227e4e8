import { useEditor } from '../../store/editor/useEditor.ts';
import { addToQueue } from '../../store/queue/addVideos.ts';
import { showToast } from '../../store/shell/toast.ts';
import { DropTile } from '../files/DropTile.tsx';
import { EmptyScreen } from '../files/EmptyScreen.tsx';

/** A recording is opened in Edit, where its best part can be cut out. */
async function open([path]: readonly string[]): Promise<void> {
  if (path === undefined) return;
  await addToQueue([path]);
  const { queue, selectClip, setMode } = useEditor.getState();
  // Another clip may be selected there.
  selectClip(queue.findLast((clip) => clip.path === path)?.id ?? null);
  setMode('edit');
  showToast('Opened in Edit');
}

/** Clips without a recording. */
export const ClipsDrop = () => (
  <EmptyScreen>
    <DropTile
      label="Drop a recording"
      note="Opens in Edit, where you cut it down to its best part"
      onPaths={open}
    />
  </EmptyScreen>
);
