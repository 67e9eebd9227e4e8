/*
 * Shows the selected clip of the Edit or Folder mode on the stage, playing with its cuts, framing
 * and captions. Both modes share Preview and differ only in the PlayedMode they pass, which
 * supplies the store and the playback functions. useClipPlayer joins the media source to the piece
 * player and yields the video's props; the playhead in the store then drives the captions and
 * overlays. Files dropped on the stage are added to the mode's own list.
 */
import { type DragEvent, type SyntheticEvent, useEffect, useMemo } from 'react';
import { overrideKey } from '../../../shared/cuts/wordKeys.ts';
import { activeAt } from '../../lib/captions/captionClock.ts';
import { rawWordAtFinished } from '../../lib/captions/finishedCaptions.ts';
import { selectedBulkClip } from '../../lib/folder/bulkClip.ts';
import { spansDuration } from '../../lib/pieces/pieces.ts';
import { askLeftTab } from '../../lib/shell/panelAsks.ts';
import { stageTitleEdit, stageTitleText } from '../../lib/titles/stageTitle.ts';
import { exportRenderWords } from '../../lib/words/renderWords.ts';
import { commitCorrection } from '../../lib/words/wordCorrector.ts';
import { correctSourceWord } from '../../store/captions/correctSourceWord.ts';
import { useCaptionTime } from '../../store/captions/useCaptionTime.ts';
import { type PreviewClip, useClipCaptions, useClipSpans } from '../../store/captions/useClipCaptions.ts';
import { editPlayback } from '../../store/editor/editMode.ts';
import { selectedClip } from '../../store/editor/queue.ts';
import { useEditor } from '../../store/editor/useEditor.ts';
import { bulkPlayback } from '../../store/folder/bulkMode.ts';
import { useBulk } from '../../store/folder/useBulk.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import { addToQueue, ingestBulk } from '../../store/queue/addVideos.ts';
import { useSelectedClipTitle } from '../../store/stage/useSelectedClipTitle.ts';
import { useVideoEl } from '../../store/stage/useVideoEl.ts';
import { takeVideos } from '../files/DropTile.tsx';
import { FolderTile } from '../files/EditDropTile.tsx';
import { useFirstFrame } from '../files/useFirstFrame.ts';
import { FramedPanes, StageStill } from './FramedPanes.tsx';
import { EmptyStage, OverlayStage, StageRoom } from './OverlayStage.tsx';
import { SpeakerStatus, StageBadge } from './SpeakerStatus.tsx';
import { StageNote } from './StageNote.tsx';
import { useCaptionPreview } from './useCaptionPreview.ts';
import { useClipFraming } from './useClipFraming.ts';
import { type PlayedMode, usePiecePlayer } from './usePiecePlayer.ts';
import { useStageMedia } from './useStageMedia.ts';

interface PreviewProps {
  clip: PreviewClip;
  played: PlayedMode;
}

/** The clip's file and what its video element needs to play it as it is cut. */
function useClipPlayer({ clip, played }: PreviewProps) {
  const selections = played.store((state) => state.selections);
  useCaptionPreview(clip, selections);
  // The handlers plays and cantPlay, and waitFor, are taken out here; what remains, such as url,
  // problem and preparing, is what StageNote receives.
  const { plays, cantPlay, waitFor, ...media } = useStageMedia(clip, selections);
  const player = usePiecePlayer(played, clip.id, { preparing: media.preparing, waitFor });
  const playing = played.store((state) => state.playing);
  // A clip that meets a problem while playing is set to paused in the store, so the controls don't
  // go on showing playback of a video that can't run.
  const isStuck = playing && media.problem !== null;
  useEffect(() => {
    if (isStuck) played.store.getState().setPlaying(false);
  }, [isStuck, played]);
  const onLoadedMetadata = ({ currentTarget: { videoWidth } }: SyntheticEvent<HTMLVideoElement>) => {
    // Of a picture in a format that it doesn't know, the browser plays the sound alone.
    if (videoWidth === 0) return cantPlay();
    // Reached only when the file has a picture; a file rejected above never reaches the player's
    // own metadata handler.
    plays();
    player.onLoadedMetadata();
  };
  // The order matters: the wrapped onLoadedMetadata has to come after the spread, or the player's
  // own handler would replace it and the width check would be skipped.
  return { media, playing, videoProps: { ...player, onLoadedMetadata, onError: cantPlay } };
}

/** An Edit or Folder clip as it will be exported: cut, framed, graded and captioned. */
function Preview({ clip, played }: PreviewProps) {
  const { media, playing, videoProps } = useClipPlayer({ clip, played });
  const still = useFirstFrame(clip.path);
  const playhead = played.store((state) => state.playhead);
  const preview = usePreview((state) => state.byClip[clip.id]);
  const { spans, cuts } = useClipSpans(clip);
  const framing = useClipFraming(clip, cuts);

  const { phrases, shown, aiTitle, canCorrect, rawWords } = useClipCaptions(clip, true);
  // Captions follow a clock derived from the mode's video element as well as the playhead, and the
  // phrase is looked up by this time. Whether the end has been reached is still judged by the
  // playhead.
  const captionTime = useCaptionTime(
    useVideoEl(played.mode),
    phrases,
    playhead,
    played.playback.timelineTime,
  );
  const speakerTracking = useEditor((state) => state.speakerTracking);
  // Memoised because this component renders again with every move of the playhead, while the
  // export's words depend only on these three values.
  const { captionsOff } = useMemo(
    () => exportRenderWords({ clip, preview, speakerTracking }),
    [clip, preview, speakerTracking],
  );
  const title = useSelectedClipTitle();

  // Takes a time in the finished, cut video and finds the recorded word behind it through the
  // spans. If none is found, the correction is dropped. The word's original text and start form
  // the key, so correcting it a second time finds the same entry.
  function correctWord(masterSec: number, text: string): void {
    const raw = rawWordAtFinished(spans, rawWords, masterSec);
    if (!raw) return;
    const word = { text: raw.word, start: raw.start };
    const { wordEdits } = clip;
    // The clip's own correction would go on hiding one of its recording.
    if (wordEdits && overrideKey(word) in wordEdits.overrides)
      useEditor.getState().setWordEdits(clip.id, commitCorrection(wordEdits, word, text));
    else correctSourceWord(played.mode, word, text);
  }

  // A sample caption may stand in only while it helps with styling. Take a 10-second cut with
  // phrases, paused in a gap at 3 seconds: phrase is null but noSampleCaption is false, so the
  // caption overlay is still drawn. Playing through that gap, or resting at 10 seconds, draws
  // none. The panes are keyed by the media url, so a new source mounts fresh video elements, and
  // the framing loop starts again with them.
  return (
    <OverlayStage
      editText
      playhead={playhead}
      captionTime={captionTime}
      phrase={shown ? activeAt(phrases, captionTime) : null}
      captionLoading={preview?.status === 'loading'}
      noSampleCaption={shown && phrases.length > 0 && (playing || playhead >= spansDuration(spans))}
      captionsOff={captionsOff}
      onCorrectWord={canCorrect ? correctWord : undefined}
      titleText={stageTitleText(title, aiTitle)}
      titleNoEditHint={stageTitleEdit(played.mode, title).hint}
      badges={
        <>
          <SpeakerStatus state={framing.entry} onRetry={framing.retry} />
          {preview?.status === 'error' && (
            <StageBadge failed>Live captions unavailable — showing a sample</StageBadge>
          )}
        </>
      }
    >
      <StageStill url={still} />
      {media.url && (
        <FramedPanes
          key={media.url}
          src={media.url}
          timeline={framing.timeline}
          playing={playing}
          videoProps={videoProps}
        />
      )}
      <StageNote {...media} />
    </OverlayStage>
  );
}

/**
 * Defined once outside the components so that their identity stays fixed; the effect in
 * useClipPlayer depends on this object and would otherwise run on every render.
 */
const EDIT: PlayedMode = { mode: 'edit', store: useEditor, playback: editPlayback };
const FOLDER: PlayedMode = { mode: 'bulk', store: useBulk, playback: bulkPlayback };

/** What is dropped onto a video joins the list beside it, which comes forward. */
const joinsList = (add: (paths: string[]) => Promise<unknown>) => (event: DragEvent) => {
  // Without this the browser would handle the drop itself and could open the file in place of the
  // app.
  event.preventDefault();
  // The files are copied into an array at once, because the event's file list is emptied when the
  // handler has returned and the rest happens later.
  void takeVideos([...event.dataTransfer.files], async (paths) => {
    askLeftTab('edit', 'media');
    await add(paths);
  });
};
const joinsQueue = joinsList(addToQueue);
const joinsFolder = joinsList(ingestBulk);

/**
 * The whole room accepts drops here, with or without a selected clip.
 */
export function EditPreview() {
  const clip = useEditor(selectedClip);
  return (
    <StageRoom onDrop={joinsQueue}>{clip ? <Preview clip={clip} played={EDIT} /> : <EmptyStage />}</StageRoom>
  );
}

/**
 * With no clip selected the room has no drop handler and the folder tile takes the files instead.
 * Once a clip is shown, a drop on the room goes through joinsFolder to the same ingestBulk.
 */
export function BulkPreview() {
  const clip = useBulk(selectedBulkClip);
  return (
    <StageRoom onDrop={clip ? joinsFolder : undefined}>
      {clip ? (
        <Preview clip={clip} played={FOLDER} />
      ) : (
        <EmptyStage>
          <FolderTile onPaths={ingestBulk} />
        </EmptyStage>
      )}
    </StageRoom>
  );
}
