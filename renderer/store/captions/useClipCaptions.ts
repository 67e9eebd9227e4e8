import { useMemo } from 'react';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type PreviewWord } from '../../../shared/records/words.ts';
import { canCorrectClip, clipCaptionWords } from '../../lib/captions/captionWords.ts';
import { finishedEnvelope, finishedWords } from '../../lib/captions/finishedCaptions.ts';
import { clipCuts } from '../../lib/pieces/clipCuts.ts';
import { clipSpans } from '../../lib/pieces/clipPieces.ts';
import { type MasterSpan, spansDuration } from '../../lib/pieces/pieces.ts';
import type { QueueClip } from '../../lib/queue/queueClip.ts';
import { vocabularyOverrides } from '../../lib/vocabulary/terms.ts';
import { useVocabulary } from '../account/useVocabulary.ts';
import { usePreview } from '../previews/usePreview.ts';
import { useCaptionPhrases } from './useCaptionPhrases.ts';
import { useOnsetEnvelope } from './useOnsetEnvelope.ts';
import { useSourceCorrections } from './useSourceCorrections.ts';

/** What the stage reads of an Edit or Folder clip; the records of both stores fit it. */
export type PreviewClip = Omit<QueueClip, 'status' | 'name' | 'title' | 'autoZoomsRemoved' | 'autoTrim'>;

const NO_WORDS: readonly PreviewWord[] = [];

const usePreviewOf = (clip: PreviewClip | null) =>
  usePreview((state) => (clip ? state.byClip[clip.id] : undefined));

/** What plays of a clip, what its word edits cut, and its finished length. */
export function useClipSpans(clip: PreviewClip | null): {
  spans: readonly MasterSpan[];
  cuts: readonly Span[];
  total: number;
} {
  const preview = usePreviewOf(clip);
  const cuts = clipCuts(preview?.words, clip?.wordEdits, preview?.fillerWords);
  const { durationSec, sourceDurationSec, trim, pieces, keepAspect } = clip ?? {};
  return useMemo(() => {
    const spans =
      durationSec === undefined
        ? []
        : clipSpans({ durationSec, sourceDurationSec, trim, pieces, keepAspect }, cuts);
    return { spans, cuts, total: spansDuration(spans) };
  }, [durationSec, sourceDurationSec, trim, pieces, keepAspect, cuts]);
}

export interface ClipCaptions {
  /** In master seconds. */
  phrases: readonly CaptionPhrase[];
  shown: boolean;
  aiTitle: string;
  canCorrect: boolean;
  rawWords: readonly PreviewWord[];
}

export function useClipCaptions(clip: PreviewClip | null, live: boolean): ClipCaptions {
  const preview = usePreviewOf(clip);
  const { spans } = useClipSpans(clip);
  const source = useSourceCorrections(({ source }) =>
    canCorrectClip(clip, source?.path ?? null) ? source : null,
  );
  const terms = useVocabulary((state) => state.terms);
  const { path = '', keepAspect, wordEdits = EMPTY_EDITS } = clip ?? {};
  const shown = live && preview?.status === 'ready';

  const words = useMemo(() => {
    const spoken = clipCaptionWords({
      preview,
      edits: wordEdits,
      clip: { path, keepAspect },
      clipsSource: source?.path ?? null,
      clipsOverrides: source?.overrides ?? {},
      vocab: () => vocabularyOverrides(source?.words ?? [], terms),
    });
    return finishedWords(spans, spoken);
  }, [preview, wordEdits, path, keepAspect, source, terms, spans]);

  // Not before the words are there: reading the whole sound would compete with the transcription.
  const sourceEnvelope = useOnsetEnvelope(shown ? path : null);
  const envelope = useMemo(
    () => finishedEnvelope(spans, path, sourceEnvelope),
    [spans, path, sourceEnvelope],
  );

  return {
    phrases: useCaptionPhrases(words, envelope),
    shown,
    aiTitle: shown ? preview.title : '',
    canCorrect: source !== null,
    rawWords: preview?.words ?? NO_WORDS,
  };
}
