import { cutSpans } from '../../../shared/cuts/cutHoles.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../../shared/records/words.ts';
import { transcriptWords } from '../words/transcriptWords.ts';

/** A shared empty list, so that views that compare by identity don't render again. */
export const NO_CUTS: readonly Span[] = Object.freeze([]);

/** The source time that a clip's word edits take out; the same list for the same words and edits. */
export function clipCuts(
  previewWords: readonly PreviewWord[] | null | undefined,
  edits: WordEdits = EMPTY_EDITS,
  fillerWords = false,
): readonly Span[] {
  const cuts = previewWords?.length ? cutSpans(transcriptWords(previewWords), edits, fillerWords) : NO_CUTS;
  return cuts.length > 0 ? cuts : NO_CUTS;
}
