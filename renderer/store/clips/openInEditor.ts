/*
 * Copies one highlight out of the Clips state into a new clip in Edit's queue, then stores its
 * words in the preview store under the id that the queue gave back. The clip has to be added
 * first, since that id ties the words to it. Nothing is written to the Clips state, and an unknown
 * id or a state without a source path ends the call before anything is added.
 */
import { docToTimeline } from '../../../shared/framing/layoutDoc.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { clipOutputName } from '../../lib/clips/clipOutputName.ts';
import { correctedWords } from '../../lib/clips/correctedWords.ts';
import { stem } from '../../lib/exports/outputPaths.ts';
import { speakerFields } from '../../lib/words/clipWords.ts';
import { useEditor } from '../editor/useEditor.ts';
import { usePreview } from '../previews/usePreview.ts';
import { framingDocOf, highlightById, transcriptOf } from './selectors.ts';
import { useClips } from './useClips.ts';

/** Hands a highlight to Edit with its framing, its title and its words, which are not paid for again. */
export function openInEditor(id: string): void {
  const state = useClips.getState();
  const highlight = highlightById(state, id);
  if (!highlight || !state.sourcePath) return;
  const { start, end, title } = highlight;
  const trim = { start, end };
  const durationSec = roundMs(end - start);
  const doc = framingDocOf(state, highlight);
  const { addClip, selectClip, setMode } = useEditor.getState();
  // The framing is handed over with the highlight's start as a negative offset: for a highlight
  // from 120 to 150 s, offsetSec is -120 and endSec is 30.
  const clipId = addClip({
    path: state.sourcePath,
    name: clipOutputName(stem(state.sourceName), 1, title || id),
    durationSec,
    sourceDurationSec: state.durationSec,
    trim,
    keepAspect: true,
    reframeTimeline: doc && docToTimeline(doc, { offsetSec: -start, endSec: durationSec }),
    ...(title && { title: { text: title, mode: 'user' } }),
  });
  const words = correctedWords(transcriptOf(state), highlight).map((word) => ({
    word: word.text,
    start: word.start,
    end: word.end,
    ...speakerFields(word),
  }));
  // The unpaid branch passes `verbatim`, the mark that markEditClipsPaid looks for before it calls
  // markPaid with the clip's trim.
  if (state.transcriptUnpaid) usePreview.getState().restore(clipId, { words, title, verbatim: true });
  else usePreview.getState().seed(clipId, { words, title, window: trim });
  // Edit may have another clip selected.
  selectClip(clipId);
  setMode('edit');
}
