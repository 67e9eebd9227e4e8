import { useMemo } from 'react';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { captionPhrases, type WordToCaption } from '../../../shared/caption/phrases.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import { useEditor } from '../editor/useEditor.ts';

/** Shared by the stage and the timeline's lanes, which ask about the same words. */
const phrasesOf = memoizeLast(captionPhrases);

/** The words grouped into lines as the caption look asks; words and envelope share one timeline. */
export function useCaptionPhrases(
  words: readonly WordToCaption[],
  envelope: OnsetEnvelope | null,
  breaksSec?: readonly number[],
): readonly CaptionPhrase[] {
  const wordsPerCaption = useEditor((state) => state.caption.wordsPerCaption);
  return useMemo(
    () => phrasesOf(words, wordsPerCaption, envelope, breaksSec),
    [words, wordsPerCaption, envelope, breaksSec],
  );
}
