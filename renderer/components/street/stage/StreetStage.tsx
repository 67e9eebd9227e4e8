/*
 * Builds the centre column: a drop tile while there are no interviews, the playing cut once there
 * are, and the bar of people below in both cases. The view gathers playhead, captions, question
 * title and framing state from the stores and hands them to the overlay stage. `CutPicture` moves
 * the playhead in the store, and that value comes back here to place the caption and the overlays.
 * `framingOpen` swaps the person markers for the framing boxes.
 */
import { CAPTION_LEAD_SEC } from '../../../../shared/caption/captionStates.ts';
import { activeAt } from '../../../lib/captions/captionClock.ts';
import { questionShown } from '../../../lib/street/questionShown.ts';
import { useEditor } from '../../../store/editor/useEditor.ts';
import { showToast } from '../../../store/shell/toast.ts';
import { dropInterviews, NONE_READABLE } from '../../../store/street/stage/dropInterviews.ts';
import { useStreet } from '../../../store/street/useStreet.ts';
import { useStreetCaptions } from '../../../store/street/useStreetCaptions.ts';
import { useStreetInterview } from '../../../store/street/useStreetInterview.ts';
import { useEngineFraming, useSourceId } from '../../../store/street/useStreetPeople.ts';
import { DropTile } from '../../files/DropTile.tsx';
import { EmptyStage, OverlayStage, StageRoom } from '../../stage/OverlayStage.tsx';
import { SpeakerStatus } from '../../stage/SpeakerStatus.tsx';
import note from '../../stage/StageNote.module.css';
import { CutPicture } from './CutPicture.tsx';
import { EditFrameButton, FramingEditor } from './FramingEditor.tsx';
import { StreetPersonMarkers } from './StreetPersonMarkers.tsx';
import styles from './StreetStage.module.css';
import { StreetStageOverlays } from './StreetStageOverlays.tsx';
import { WhoTalkingBar } from './WhoTalkingBar.tsx';

const FRAMING_TEXTS = {
  loading: 'Finding faces…',
  error: "Couldn't find faces — using the camera's own frame",
};

function StreetView() {
  const playhead = useStreet((state) => state.playhead);
  const playing = useStreet((state) => state.playing);
  const editing = useStreet((state) => state.framingOpen);
  // True only while no interview has words and at least one is being transcribed. With one
  // finished and one still running it is false, so the captions that exist are shown. An empty
  // list gives false too, because `some` finds nothing.
  const awaitsWords = useStreet(
    ({ sources }) =>
      sources.every(({ words }) => words.length === 0) &&
      sources.some(({ status }) => status === 'transcribing'),
  );
  const question = useStreetInterview((state) => state.options.questionText);
  const titleEnabled = useEditor((state) => state.title.enabled);
  // Null when the playhead is on no piece. Sources can still exist then, since their words may all
  // have been cut, and the note at the end of the stage says so.
  const sourceId = useSourceId();
  const framing = useEngineFraming(sourceId);
  const phrases = useStreetCaptions();
  // While playing, captions are looked up a little ahead of the picture; when paused, the exact
  // playhead is used, so a still frame shows the caption of its own moment.
  const captionTime = playing ? playhead + CAPTION_LEAD_SEC : playhead;
  // The phrase is looked up at the same `captionTime` that the stage receives, so phrase and
  // timing can't disagree. While the frame is edited no phrase is passed.
  return (
    <OverlayStage
      className={editing ? styles.editing : undefined}
      {...{ playhead, captionTime }}
      phrase={editing ? null : activeAt(phrases, captionTime)}
      titleText={question.trim()}
      titleOn={questionShown(question, titleEnabled)}
      captionLoading={awaitsWords}
      // It would flash up between any two interviews.
      noSampleCaption={playing && !awaitsWords}
      onCorrectWord={useStreet.getState().correctWordAt}
      extras={<StreetStageOverlays playhead={playhead} />}
      badges={<SpeakerStatus state={framing} texts={FRAMING_TEXTS} />}
    >
      <CutPicture phrases={phrases} />
      {editing ? <FramingEditor /> : <StreetPersonMarkers />}
      <EditFrameButton />
      {sourceId === null && (
        <p role="status" className={note.note}>
          Nothing left in the cut — bring some words back.
        </p>
      )}
    </OverlayStage>
  );
}

/**
 * The empty stage has no status line as the interviews tab does, so a failed drop is told by a
 * toast.
 */
async function takeFirstInterviews(paths: string[]): Promise<void> {
  if (!(await dropInterviews(paths))) showToast(NONE_READABLE, { tone: 'warn' });
}

/** The centre column: the cut as it will be exported, and under it who is talking. */
export function StreetStage() {
  // Subscribes to the yes or no alone, so adding a second interview doesn't render the column
  // again.
  const hasSources = useStreet((state) => state.sources.length > 0);
  return (
    <div className={styles.centre}>
      <StageRoom>
        {hasSources ? (
          <StreetView />
        ) : (
          <EmptyStage>
            <DropTile
              label="Drop your interviews"
              note="Several people answering the same question — they are cut into one video"
              onPaths={takeFirstInterviews}
            />
          </EmptyStage>
        )}
      </StageRoom>
      <WhoTalkingBar />
    </div>
  );
}
