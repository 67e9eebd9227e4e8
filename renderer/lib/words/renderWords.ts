import { punctuationOf } from '../../../shared/caption/punctuation.ts';
import { hullOf } from '../../../shared/cuts/spans.ts';
import { hasEdits, isHidden, keptWords } from '../../../shared/cuts/wordEdits.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { CaptionLook } from '../../../shared/records/looks.ts';
import type { RenderWord } from '../../../shared/records/renderJob.ts';
import type { Span } from '../../../shared/records/time.ts';
import {
  EMPTY_EDITS,
  type PreviewWord,
  type TranscriptWord,
  type WordEdits,
} from '../../../shared/records/words.ts';
import { clipCuts } from '../pieces/clipCuts.ts';
import type { PreviewEntry } from '../queue/previewEntry.ts';
import type { QueueClip } from '../queue/queueClip.ts';
import { sameMs, spansForClip, speakerFields, wordsForClip, wordsInClip } from './clipWords.ts';
import { type HeardClip, transcriptCovers } from './coverage.ts';
import { applyOverrides } from './displayText.ts';

/** What an export ships of a clip's transcript, in clip seconds. */
export interface RenderWords {
  /** Null: nothing is shipped, and the engine transcribes the clip by itself. */
  words: readonly RenderWord[] | null;
  /** Null without any word edits. */
  cutSpans: readonly Span[] | null;
  /** The words come from a transcript that is paid for. */
  reuseTranscript: boolean;
  /** Every word is cut or hidden. */
  captionsOff: boolean;
  fillerWords: boolean;
  /** The cut and hidden words that `words` leaves out. */
  struckWords: readonly RenderWord[];
}

const NONE: RenderWords = Object.freeze({
  words: null,
  cutSpans: null,
  reuseTranscript: false,
  captionsOff: false,
  fillerWords: false,
  struckWords: [],
});

type WordedClip = HeardClip & Pick<QueueClip, 'pieces'>;
type PaidWindow = Span | null;

/** A ready preview's words and what of them is paid for. */
const previewTranscript = (
  entry: PreviewEntry | null | undefined,
): { previewWords: readonly PreviewWord[]; paid: PaidWindow } =>
  entry?.status === 'ready'
    ? { previewWords: entry.words, paid: entry.paid ?? null }
    : { previewWords: [], paid: null };

/** Verbatim words keep their punctuation. */
const verbatimFor = (paid: PaidWindow, verbatim = false): boolean => verbatim || paid !== null;

export const previewIsVerbatim = (entry: PreviewEntry | null | undefined): boolean =>
  verbatimFor(previewTranscript(entry).paid, entry?.status === 'ready' && entry.verbatim === true);

/** Whether a paid transcript may serve the clip: it was paid for one window, and for cuts made within it. */
export function paidFits(clip: Pick<WordedClip, 'trim' | 'pieces'>, paid: Span): boolean {
  const hull = clip.pieces?.length ? hullOf(clip.pieces) : null;
  const stretch = hull ?? clip.trim;
  if (!stretch) return false;
  const startsWith = sameMs(stretch.start, paid.start);
  const endsWith = sameMs(stretch.end, paid.end);
  if (startsWith && endsWith) return true;
  return hull !== null && (startsWith || hull.start > paid.start) && (endsWith || hull.end < paid.end);
}

export interface RenderWordsRequest {
  clip: WordedClip;
  previewWords: readonly PreviewWord[];
  edits: WordEdits | undefined;
  paid?: PaidWindow;
  verbatim?: boolean;
  /** The engine frames from the words' speaker labels. */
  needsLabels?: boolean;
  fillerWords?: boolean;
}

/** Remembered, or each word cut would search the whole recording again. */
const sourceWords = memoizeLast((words: readonly PreviewWord[], trim: Span | null | undefined) =>
  (trim ? wordsInClip(words, trim.start, trim.end) : words).map(
    (word): TranscriptWord => ({
      text: word.word,
      start: word.start,
      end: word.end,
      ...speakerFields(word),
      ...punctuationOf(word),
    }),
  ),
);

export function buildRenderWords({
  clip,
  previewWords,
  edits = EMPTY_EDITS,
  paid = null,
  verbatim = false,
  needsLabels = false,
  fillerWords = false,
}: RenderWordsRequest): RenderWords {
  if (!transcriptCovers(clip) || previewWords.length === 0 || (paid && !paidFits(clip, paid))) return NONE;
  const edited = hasEdits(edits);
  // Without speaker labels the engine's own transcript frames better, but only this one preserves the user's edits.
  const hasLabels = previewWords.some(({ speaker }) => Number.isInteger(speaker));
  if (!paid && needsLabels && !edited && !hasLabels) return NONE;

  const { trim } = clip;
  const source = sourceWords(previewWords, trim);
  const ship = (words: readonly TranscriptWord[]): readonly RenderWord[] => {
    const shown = applyOverrides(words, edits.overrides, { strip: !verbatimFor(paid, verbatim) });
    return trim ? wordsForClip(shown, trim.start, trim.end, { labels: true }) : shown;
  };

  const kept = ship(keptWords(source, edits));
  const captionsOff = kept.length === 0;
  const words = captionsOff ? ship(source) : kept;
  if (words.length === 0) return NONE;
  const cuts = edited ? clipCuts(previewWords, edits, fillerWords) : null;
  return {
    words,
    cutSpans: cuts && trim ? spansForClip(cuts, trim.start, trim.end) : cuts,
    reuseTranscript: paid !== null,
    captionsOff,
    fillerWords: fillerWords && !paid,
    struckWords: captionsOff ? [] : ship(source.filter((word) => isHidden(edits, word))),
  };
}

/** Whether the engine frames the speakers by itself, from what the words tell of them. */
const exportReadsSpeakerLabels = ({
  reframe = true,
  speakerTracking = true,
  reframeTimeline,
}: {
  reframe?: boolean;
  speakerTracking?: boolean;
  reframeTimeline?: unknown;
}): boolean => reframe && speakerTracking && !reframeTimeline;

type EditedClip = WordedClip & Pick<QueueClip, 'wordEdits' | 'reframeTimeline'>;

/** Remembered: the stage and the price both ask after each word cut. */
const wordsToShip = memoizeLast(
  (clip: EditedClip, preview: PreviewEntry | null | undefined, needsLabels: boolean) =>
    buildRenderWords({
      clip,
      edits: clip.wordEdits,
      ...previewTranscript(preview),
      verbatim: previewIsVerbatim(preview),
      fillerWords: preview?.status === 'ready' && preview.fillerWords === true,
      needsLabels,
    }),
);

/** What an Edit or Folder export of the clip ships. */
export function exportRenderWords({
  clip,
  preview,
  speakerTracking,
  carriesFraming,
}: {
  clip: EditedClip;
  preview: PreviewEntry | null | undefined;
  speakerTracking: boolean;
  /** Whether the job will carry framing, where that isn't the clip's own. */
  carriesFraming?: boolean;
}): RenderWords {
  const reframeTimeline = carriesFraming ?? clip.reframeTimeline;
  return wordsToShip(clip, preview, exportReadsSpeakerLabels({ speakerTracking, reframeTimeline }));
}

/** A clip whose words are all cut or hidden has no captions. */
export const jobCaption = (
  caption: CaptionLook,
  { captionsOff }: Pick<RenderWords, 'captionsOff'>,
): CaptionLook => (captionsOff ? { ...caption, enabled: false } : caption);
