/*
 * Works out what the stage and the timeline show for one clip: its remaining spans, caption
 * phrases and AI title. The clip's preview and word edits give the cuts, the cuts give the spans,
 * and words and sound envelope are then laid onto those spans before they are grouped into
 * phrases. The `memoizeLast` functions are shared by all callers, so they help as long as those
 * ask about the same clip.
 */
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../../shared/records/words.ts';
import {
  type ClipsCorrections,
  canCorrectClip,
  editCaptionOverrides,
  NO_CORRECTIONS,
} from '../../lib/captions/captionWords.ts';
import { finishedEnvelope, stageCaptionWords } from '../../lib/captions/finishedCaptions.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { clipSpans } from '../../lib/pieces/clipPieces.ts';
import { type MasterSpan, spansDuration } from '../../lib/pieces/pieces.ts';
import type { PreviewEntry } from '../../lib/queue/previewEntry.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { playedTitle } from '../../lib/titles/playedTitle.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useCaptionPhrases } from './useCaptionPhrases.ts';
import { useOnsetEnvelope } from './useOnsetEnvelope.ts';
import { correctionsFor, useSourceCorrections } from './useSourceCorrections.ts';

/** What the stage reads of an Edit or Folder clip; the records of both stores fit it. */
export type PreviewClip = Omit<QueueClip, 'status' | 'name' | 'title' | 'autoZoomsRemoved' | 'autoTrim'>;

/**
 * One array for every render without words; a fresh `[]` would be a new reference each time and
 * defeat the memoizing below.
 */
const NO_WORDS: readonly PreviewWord[] = [];

const usePreviewOf = (clip: PreviewClip | null) =>
  usePreview((state) => (clip ? state.byClip[clip.id] : undefined));

// The stage and the timeline's lanes ask about the same clip, so the work is remembered here and not in each hook.

const spansOf = memoizeLast(
  (
    cuts: readonly Span[],
    durationSec?: number,
    sourceDurationSec?: number,
    trim?: Span,
    pieces?: readonly Piece[],
    keepAspect?: boolean,
  ) => {
    // Without a clip, or with its length unknown, there are no spans, and the total is that of an
    // empty list.
    const spans: readonly MasterSpan[] =
      durationSec === undefined
        ? []
        : clipSpans({ durationSec, sourceDurationSec, trim, pieces, keepAspect }, cuts);
    return { spans, cuts, total: spansDuration(spans) };
  },
);

/**
 * `path` and `keepAspect` come in singly, not as the clip, so that a clip record replaced over
 * some other field leaves these arguments the same.
 */
const wordsOf = memoizeLast(
  (
    spans: readonly MasterSpan[],
    preview: PreviewEntry | undefined,
    edits: WordEdits,
    corrections: ClipsCorrections,
    path?: string,
    keepAspect?: boolean,
  ) => {
    const clip = path === undefined ? null : { path, keepAspect };
    return stageCaptionWords(spans, { preview, edits, clip, ...corrections });
  },
);
const overridesOf = memoizeLast(
  (clipOverrides: WordEdits['overrides'], canCorrect: boolean, corrections: ClipsCorrections) =>
    editCaptionOverrides({ ...corrections, canCorrect, clipOverrides }),
);
const envelopeOf = memoizeLast(finishedEnvelope);

/** What plays of a clip, what its word edits cut, and its finished length. */
export function useClipSpans(clip: PreviewClip | null) {
  const preview = usePreviewOf(clip);
  const cuts = clipCuts(preview?.words, clip?.wordEdits, preview?.fillerWords);
  return spansOf(
    cuts,
    clip?.durationSec,
    clip?.sourceDurationSec,
    clip?.trim,
    clip?.pieces,
    clip?.keepAspect,
  );
}

interface ClipCaptions {
  /** In master seconds. */
  phrases: readonly CaptionPhrase[];
  /**
   * True when the caller is live and the preview is ready. `phrases` are computed whatever this
   * says, so a caller must check it.
   */
  shown: boolean;
  /**
   * Empty while the captions aren't shown or no title is played.
   */
  aiTitle: string;
  canCorrect: boolean;
  rawWords: readonly PreviewWord[];
}

export function useClipCaptions(clip: PreviewClip | null, live: boolean): ClipCaptions {
  const preview = usePreviewOf(clip);
  const { spans } = useClipSpans(clip);
  // Selects null for a clip that the open recording can't correct, so a change of that recording
  // doesn't render this clip again.
  const source = useSourceCorrections(({ source }) =>
    canCorrectClip(clip, source?.path ?? null) ? source : null,
  );
  const terms = useVocabulary((state) => state.terms);
  const shown = live && preview?.status === 'ready';
  const edits = clip?.wordEdits ?? EMPTY_EDITS;
  const rawWords = preview?.words ?? NO_WORDS;
  const canCorrect = source !== null;
  const corrections = source ? correctionsFor(source, terms, rawWords) : NO_CORRECTIONS;
  const words = wordsOf(spans, preview, edits, corrections, clip?.path, clip?.keepAspect);
  // Not before the words are there: reading the whole sound would compete with the transcription.
  const path = shown && clip ? clip.path : null;
  // A null path loads nothing, and the hook then answers null.
  const sourceEnvelope = useOnsetEnvelope(path);
  // The loaded envelope is of the whole source file; this one is fitted to the clip's spans, as
  // the words are. Until it is there, the phrases are made with null.
  const envelope = path && sourceEnvelope ? envelopeOf(spans, path, sourceEnvelope) : null;

  return {
    phrases: useCaptionPhrases(words, envelope),
    shown,
    aiTitle:
      (shown && clip && playedTitle(clip, preview, overridesOf(edits.overrides, canCorrect, corrections))) ||
      '',
    canCorrect,
    rawWords,
  };
}
