import { useMemo } from 'react';
import type { OnsetEnvelope } from '../../../shared/caption/onsets.ts';
import { withOpeningCaption } from '../../../shared/caption/openingCaption.ts';
import { captionPhrases, type WordToCaption } from '../../../shared/caption/phrases.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { CaptionPhrase } from '../../../shared/records/overlays.ts';
import type { Span } from '../../../shared/records/time.ts';
import { useEditor } from '../editor/useEditor.ts';

/** Shared by the stage and the timeline's lanes, which ask about the same words. */
const linesOf = memoizeLast(
  (clipStart: number, holes: readonly Span[] | undefined, ...spoken: Parameters<typeof captionPhrases>) =>
    withOpeningCaption(captionPhrases(...spoken), clipStart, holes),
);

/** The words grouped into lines as the caption look asks; words and envelope share one timeline. */
export function useCaptionPhrases(
  words: readonly WordToCaption[],
  envelope: OnsetEnvelope | null,
  breaksSec?: readonly number[],
  clipStart = 0,
  holes?: readonly Span[],
): readonly CaptionPhrase[] {
  const wordsPerCaption = useEditor((state) => state.caption.wordsPerCaption);
  return useMemo(
    () => linesOf(clipStart, holes, words, wordsPerCaption, envelope, breaksSec),
    [clipStart, holes, words, wordsPerCaption, envelope, breaksSec],
  );
}
