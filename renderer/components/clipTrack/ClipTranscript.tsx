/*
 * Chooses between a message and the transcript of a clip, then links that transcript to playback
 * and to the clip's stored edits. The panel thinks in source time and the player in master time,
 * so every seek and every time shown is translated through the playback's spans. An edit goes back
 * through the view it was made in, and may change the clip's pieces along with its words.
 */
import { useCallback, useMemo } from 'react';
import { hasEdits } from '../../../shared/cuts/wordEdits.ts';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import { clipBounds, clipPieces } from '../../lib/pieces/clipPieces.ts';
import { firstMasterAt, spanAt } from '../../lib/pieces/masterTime.ts';
import { noTranscriptText } from '../../lib/previews/budgetNotice.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import { UNREADABLE } from '../../lib/queue/unreadable.ts';
import type { AskBox } from '../../lib/transcript/transcriptAsk.ts';
import {
  applyTranscriptEdit,
  transcriptView,
  wordFinishedSec,
  wordPlaysIn,
} from '../../lib/transcript/transcriptView.ts';
import { coverageNote } from '../../lib/words/coverage.ts';
import { previewIsVerbatim } from '../../lib/words/renderWords.ts';
import { transcriptWords } from '../../lib/words/transcriptWords.ts';
import { usePreview } from '../../store/previews/usePreview.ts';
import type { TrackActions, TrackClip } from '../../store/queue/trackActions.ts';
import { TranscriptEmpty } from '../transcript/TranscriptEmpty.tsx';
import { TranscriptPanel } from '../transcript/TranscriptPanel.tsx';

const EDIT_ASK: AskBox = { step: 'edit', box: null };

interface ClipTranscriptProps {
  clip: TrackClip;
  actions: TrackActions;
  /** What the mode calls its videos. */
  noun: 'clip' | 'video';
}

/** What is said in the clip on stage, or why that isn't known. */
export function ClipTranscript({ clip, actions, noun }: ClipTranscriptProps) {
  const preview = usePreview((state) => state.byClip[clip.id]);
  // Asked before the preview: a clip without a length is called unreadable even while its preview
  // is missing or still loading.
  if (clip.durationSec <= 0) return <TranscriptEmpty text={UNREADABLE} />;
  // No entry yet counts as loading.
  if (!preview || preview.status === 'loading')
    return <TranscriptEmpty text={`Listening to this ${noun}…`} />;
  if (preview.status === 'error') return <TranscriptEmpty text={noTranscriptText(preview.refusal, noun)} />;
  if (preview.words.length === 0) return <TranscriptEmpty text={`No speech found in this ${noun}.`} />;
  // The key builds the panel anew for another clip, so no state inside it passes from one clip to
  // the next.
  return <ClipWords key={clip.id} clip={clip} actions={actions} preview={preview} />;
}

function ClipWords({
  clip,
  actions,
  preview,
}: Omit<ClipTranscriptProps, 'noun'> & { preview: PreviewEntry }) {
  const { playback } = actions;
  const words = transcriptWords(preview.words);
  const pieces = clipPieces(clip);
  // A shared constant, not a fresh object, so that a clip without edits doesn't upset the memo
  // below at each render.
  const stored = clip.wordEdits ?? EMPTY_EDITS;
  const view = useMemo(() => transcriptView(words, stored, pieces), [words, stored, pieces]);
  // While there is a note, the panel gets empty edits and no `onEdits`, so `store` can't be
  // reached from it.
  const note = coverageNote(clip, { hasExistingEdits: hasEdits(stored) });

  const spans = playback.spans();
  // Where no span covers the time, -1 stands in for a source time.
  const sourceSecAt = useCallback((masterSec: number) => spanAt(spans, masterSec)?.sourceSec ?? -1, [spans]);
  // Compared with null rather than by truth, because 0 is a valid time: the very start.
  const seek = (masterSec: number | null) => masterSec !== null && playback.transport.seek(masterSec);

  function store(next: WordEdits): void {
    const change = applyTranscriptEdit(view, next, words, pieces, clipBounds(clip));
    // Told by identity: the same list back means the edit left the pieces alone, and undefined
    // goes in their place.
    actions.setWordEdits(clip.id, change.wordEdits, change.pieces === pieces ? undefined : change.pieces);
  }

  return (
    <TranscriptPanel
      words={words}
      edits={note ? EMPTY_EDITS : view.edits}
      onEdits={note ? undefined : store}
      note={note}
      playback={playback}
      wordTimeAt={sourceSecAt}
      onSeek={(sourceSec) => seek(firstMasterAt(spans, sourceSec))}
      onSeekWord={(word) => seek(wordFinishedSec(spans, word))}
      silenceOrigin={clip.trim?.start}
      askBox={EDIT_ASK}
      verbatim={previewIsVerbatim(preview)}
      plays={wordPlaysIn(pieces)}
      pieces={pieces}
      fillerWords={preview.fillerWords}
    />
  );
}
