import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import type { PreviewWord, TranscriptWord } from '../../../shared/records/words.ts';

/** The words of a caption preview as the editing model reads them: the same list for the same preview words. */
export const transcriptWords = memoizeWeak(
  (previewWords: readonly PreviewWord[]): readonly TranscriptWord[] =>
    previewWords.map(({ word, start, end }) => ({ text: word, start, end })),
);
