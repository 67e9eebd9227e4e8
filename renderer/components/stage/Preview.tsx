import { type ReactNode, useState } from 'react';
import type { QueueClip } from '../../lib/clips/queueClip.ts';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { bulkPlayback, useBulk } from '../../store/useBulk.ts';
import { useEditor } from '../../store/useEditor.ts';
import { usePreview } from '../../store/usePreview.ts';
import { FolderTile } from '../files/EditDropTile.tsx';
import { useFirstFrame } from '../files/useFirstFrame.ts';
import { PictureLookBackdrop, PictureLookGrade } from './PictureLookLayers.tsx';
import styles from './Preview.module.css';
import { useCaptionPreview } from './useCaptionPreview.ts';
import { useMediaUrl } from './useMediaUrl.ts';
import { type PlayedMode, usePiecePlayer } from './usePiecePlayer.ts';

type StagedClip = Pick<QueueClip, 'id' | 'path' | 'durationSec' | 'trim' | 'keepAspect'>;

interface PreviewProps {
  clip: StagedClip | null;
  played: PlayedMode;
  /** On the empty stage. */
  children?: ReactNode;
}

/** The stage of an upright video: the source plays as it is cut, its first frame until then. */
function Preview({ clip, played, children }: PreviewProps) {
  const path = clip?.path ?? null;
  // Its words decide what is cut.
  usePreview((state) => clip && state.byClip[clip.id]);
  useCaptionPreview(clip);
  const url = useMediaUrl(path);
  const still = useFirstFrame(path);
  const [broken, setBroken] = useState<string | null>(null);
  const player = usePiecePlayer(played);
  return (
    <div className={styles.room}>
      <div className={styles.stage}>
        {still && <img src={still} alt="" draggable={false} />}
        {url && url !== broken && <video src={url} playsInline {...player} onError={() => setBroken(url)} />}
        {!clip && children}
        <PictureLookGrade />
        <PictureLookBackdrop />
      </div>
    </div>
  );
}

const EDIT: PlayedMode = { mode: 'edit', store: useEditor, playback: editPlayback };
const FOLDER: PlayedMode = { mode: 'bulk', store: useBulk, playback: bulkPlayback };

export const EditPreview = () => <Preview clip={useEditor(selectedClip)} played={EDIT} />;

export const BulkPreview = () => (
  <Preview clip={useBulk(selectedBulkClip)} played={FOLDER}>
    <FolderTile />
  </Preview>
);
