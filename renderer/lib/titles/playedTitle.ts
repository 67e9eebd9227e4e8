import { type FinishedSpan, placeFinished } from '../../../shared/caption/placeFinished.ts';
import { withMark } from '../../../shared/caption/punctuation.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import type { PreviewWord, WordEdits } from '../../../shared/records/words.ts';
import { runUp } from '../../../shared/speech/opening.ts';
import { findSentences } from '../../../shared/speech/sentences.ts';
import { titleFor } from '../../../shared/titles/writeTitle.ts';
import { EDIT_MAX_DURATION_SEC } from '../jobs/exportFigures.ts';
import { clipCuts } from '../pieces/clipCuts.ts';
import { clipSpans, type PiecedClip } from '../pieces/clipPieces.ts';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { applyPreviewOverrides } from '../words/displayText.ts';

interface Sentence {
  text: string;
  words: readonly PreviewWord[];
  /** The first word after "So,", which a trim may leave out. */
  first: PreviewWord;
}

const asSaid = ({ word, punctuation }: PreviewWord): string => withMark({ text: word, punctuation }).text;
const textOf = (words: readonly PreviewWord[]): string => words.map(asSaid).join(' ');

/** Each word's sentence in the recording: in the finished video its pauses may be gone. */
const sentencesOf = memoizeWeak((words: readonly PreviewWord[]): ReadonlyMap<PreviewWord, Sentence> => {
  const spoken = words.map((word) => ({ text: asSaid(word), start: word.start, end: word.end }));
  return new Map(
    findSentences(spoken).flatMap(({ from, to }) => {
      const own = words.slice(from, to);
      const first = own[runUp(own.map(({ word }) => word))]!;
      const sentence = { text: textOf(own), words: own, first };
      return own.map((word) => [word, sentence] as const);
    }),
  );
});

/** What plays of a sentence that word cuts shorten: the same record for the same text, like a whole sentence's. */
const shortened = memoizeWeak((_: Sentence) => memoizeLast((text: string) => ({ text })));

/** The sentences that play from beginning to end: half of one may say the opposite. */
function playedSentences(
  played: readonly PreviewWord[],
  sentences: ReadonlyMap<PreviewWord, Sentence>,
): Pick<Sentence, 'text'>[] {
  const runs: PreviewWord[][] = [];
  for (const word of played) {
    const run = runs.at(-1);
    const last = run?.at(-1);
    if (last && sentences.get(last) === sentences.get(word) && last.start <= word.start) run!.push(word);
    else runs.push([word]);
  }
  return runs.flatMap((run) => {
    const sentence = sentences.get(run[0]!)!;
    if (!run.includes(sentence.first) || run.at(-1) !== sentence.words.at(-1)) return [];
    // The same record: what can be read of it alone is remembered.
    return run.length === sentence.words.length ? sentence : shortened(sentence)(textOf(run));
  });
}

const correctedWords = memoizeWeak((words: readonly PreviewWord[]) =>
  memoizeWeak((overrides: WordEdits['overrides']) =>
    applyPreviewOverrides(words, overrides, { strip: false }),
  ),
);

/** A longer video can't be exported before it is trimmed, and weighing hours of talk would hold up each cut in it. */
const exportable = (spans: readonly FinishedSpan[]): FinishedSpan[] =>
  spans.flatMap((span) => {
    const left = EDIT_MAX_DURATION_SEC - span.at;
    return left > 0 ? [{ ...span, end: Math.min(span.end, span.start + left) }] : [];
  });

/**
 * The automatic title of an Edit or Folder clip, from the words that play: empty when none of them reads well alone,
 * null before its transcript is there. `overrides` are the word fixes that its captions show.
 */
export const playedTitle = memoizeLast(
  (
    clip: PiecedClip & Pick<QueueClip, 'wordEdits'>,
    preview: PreviewEntry | null | undefined,
    overrides: WordEdits['overrides'],
  ): string | null => {
    if (preview?.status !== 'ready') return null;
    const spans = exportable(clipSpans(clip, clipCuts(preview.words, clip.wordEdits, preview.fillerWords)));
    const words = correctedWords(preview.words)(overrides);
    const from = Math.min(...spans.map(({ start }) => start));
    const to = Math.max(...spans.map(({ end }) => end));
    const near = words.filter(({ start, end }) => end >= from && start <= to);
    const played = near.length > 0 ? placeFinished(spans, near).map(({ word }) => word) : [];
    return titleFor(playedSentences(played, sentencesOf(words)));
  },
);
