/*
 * Draws a clip's finished video as one row: media below, piece blocks and cut holes above. Two
 * kinds of drag feed it, a draft of the pieces and a draft of the word edits, and either replaces
 * its stored counterpart while it lasts. From these come the spans, and from the spans the media
 * slices, the seams and the total shown in the dock, so all of them follow a drag together.
 */
import { Fragment, useCallback, useLayoutEffect, useMemo, useState } from 'react';
import type { Span } from '../../../shared/records/time.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { clipBounds, clipPieces, clipSourceSec } from '../../lib/pieces/clipPieces.ts';
import { seamTimes } from '../../lib/pieces/masterTime.ts';
import { isReorder, type PieceDraft, rippleShift } from '../../lib/pieces/pieceDraft.ts';
import { assembleSpans, spansDuration } from '../../lib/pieces/pieces.ts';
import { mediaSlices } from '../../lib/timeline/mediaSlices.ts';
import { transcriptWords } from '../../lib/words/transcriptWords.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import type { TrackActions, TrackClip } from '../../store/queue/trackActions.ts';
import { useDock } from '../timeline/dockContext.ts';
import { CutHoles } from '../timeline/holes/CutHoles.tsx';
import { TrackMedia } from '../timeline/media/TrackMedia.tsx';
import { TrackRow } from '../timeline/TrackRow.tsx';
import { PieceTrack } from './PieceTrack.tsx';

interface EditTrackProps {
  clip: TrackClip;
  selectedPieceId: string | null;
  actions: TrackActions;
}

/** The finished video of a clip: its pictures and sound where they play, its pieces, and the seams of its cuts. */
export function EditTrack({ clip, selectedPieceId, actions }: EditTrackProps) {
  const { scale, widthPx, showDraftTotal } = useDock();
  const { transport } = actions.playback;
  const preview = usePreview((state) => state.byClip[clip.id]);
  // Both targets are kept while the clip and the actions stay the same, so the children aren't
  // handed a new object at each render.
  const pieceTarget = useMemo(() => actions.pieceTarget(clip.id), [actions, clip.id]);
  const cutTarget = useMemo(() => actions.cutTarget(clip.id), [actions, clip.id]);
  const [draft, setDraft] = useState<PieceDraft | null>(null);
  const [draftEdits, setDraftEdits] = useState<WordEdits | null>(null);
  const isDragging = draft !== null || draftEdits !== null;

  const pieces = clipPieces(clip);
  // A reorder hides the cut holes, and the row is marked as pulling only for a piece draft that
  // isn't one.
  const reorders = isReorder(pieces, draft);
  // The draft edits come first, so the track shows a dragged cut before it is stored.
  const cuts = clipCuts(preview?.words, draftEdits ?? clip.wordEdits, preview?.fillerWords);
  const { minSec, maxSec } = clipBounds(clip);
  // Every piece gets the same bounds and cuts. The bounds are taken apart into numbers so that the
  // callback depends on their values, not on the object; new cuts make a new callback, and with it
  // new spans.
  const sourceOf = useCallback(() => ({ minSec, maxSec, cuts }), [minSec, maxSec, cuts]);
  const spans = useMemo(
    () => rippleShift(assembleSpans(draft?.pieces ?? pieces, sourceOf), draft?.shift),
    [draft, pieces, sourceOf],
  );
  const slices = useMemo(() => mediaSlices(spans, scale, widthPx), [spans, scale, widthPx]);
  // Seams are looked up in the spans on show, drafts included, so the holes stay on them during a
  // drag.
  const seamAt = useCallback((hole: Span) => seamTimes(spans, hole), [spans]);
  const playFrom = useCallback(
    (sec: number) => {
      // Seeks first, so that playback starts from the new place.
      transport.seek(sec);
      transport.play();
    },
    [transport],
  );
  // A layout effect runs before the paint, so the total changes in the same frame as the blocks.
  // Null takes it back when no drag is on.
  useLayoutEffect(
    () => showDraftTotal(isDragging ? spansDuration(spans) : null),
    [showDraftTotal, isDragging, spans],
  );

  return (
    <TrackRow role="group" aria-label="Video" data-pulling={(draft && !reorders) || undefined}>
      {/* Stays when another clip is selected: making its canvases anew would take a third of a frame. */}
      <TrackMedia
        holder={clip.id}
        path={clip.path}
        durationSec={clipSourceSec(clip)}
        slices={slices}
        holdRequests={isDragging}
      />
      {/* A drag ends with its clip, and takes its draft back. */}
      <Fragment key={clip.id}>
        <PieceTrack
          target={pieceTarget}
          pieces={pieces}
          sourceOf={sourceOf}
          selected={selectedPieceId}
          draft={draft}
          onDraft={setDraft}
          playhead={transport.currentTime}
          previewFrame={actions.previewFrame}
        />
        {preview && clip.wordEdits && !reorders && (
          <CutHoles
            words={transcriptWords(preview.words)}
            edits={clip.wordEdits}
            fillerWords={preview.fillerWords}
            target={cutTarget}
            seamAt={seamAt}
            onPlayFrom={playFrom}
            onDraft={setDraftEdits}
          />
        )}
      </Fragment>
    </TrackRow>
  );
}
