import { type ReactNode, type SyntheticEvent, useEffect } from 'react';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { bulkPlayback } from '../../store/folder/bulkMode.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { FolderTile } from '../files/EditDropTile.tsx';
import { useFirstFrame } from '../files/useFirstFrame.ts';
import { PictureLookBackdrop, PictureLookGrade } from './PictureLookLayers.tsx';
import styles from './Preview.module.css';
import { StageNote } from './StageNote.tsx';
import { useCaptionPreview } from './useCaptionPreview.ts';
import { type PlayedMode, usePiecePlayer } from './usePiecePlayer.ts';
import { useStageMedia } from './useStageMedia.ts';

type StagedClip = Pick<
  QueueClip,
  'id' | 'path' | 'durationSec' | 'sourceDurationSec' | 'trim' | 'keepAspect'
>;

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
  const selections = played.store((state) => state.selections);
  useCaptionPreview(clip, selections);
  const { plays, cantPlay, ...media } = useStageMedia(clip, selections);
  const still = useFirstFrame(path);
  const { onLoadedMetadata, ...player } = usePiecePlayer(played);
  const playing = played.store((state) => state.playing);
  const isStuck = playing && media.problem !== null;
  useEffect(() => {
    if (isStuck) played.store.getState().setPlaying(false);
  }, [isStuck, played]);
  const onLoaded = ({ currentTarget: { videoWidth } }: SyntheticEvent<HTMLVideoElement>) => {
    // Of a picture in a format that it doesn't know, the browser plays the sound alone.
    if (videoWidth === 0) return cantPlay();
    plays();
    onLoadedMetadata();
  };
  return (
    <div className={styles.room}>
      <div className={styles.stage}>
        {still && <img src={still} alt="" draggable={false} />}
        {media.url && (
          <video
            key={media.url}
            src={media.url}
            playsInline
            {...player}
            onLoadedMetadata={onLoaded}
            onError={cantPlay}
          />
        )}
        {clip ? (
          <>
            <PictureLookGrade />
            <PictureLookBackdrop />
          </>
        ) : (
          children
        )}
        <StageNote {...media} />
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
