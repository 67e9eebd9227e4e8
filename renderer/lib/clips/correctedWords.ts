import { withMark } from '../../../shared/caption/punctuation.ts';
import { keptWords } from '../../../shared/cuts/wordEdits.ts';
import { memoizeLast } from '../../../shared/general/memoizeLast.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { type Term, vocabularyOverrides } from '../vocabulary/terms.ts';
import { wordsInClip } from '../words/clipWords.ts';
import { applyOverrides } from '../words/displayText.ts';

type Words = readonly TranscriptWord[];

/** A recording's transcript with everything that corrects it. */
export interface Transcript {
  words: Words;
  wordEdits: WordEdits;
  terms: readonly Term[];
}

/** The user's own corrections win over those of the vocabulary. */
const effectiveOverrides = ({ words, wordEdits, terms }: Transcript): WordEdits['overrides'] => ({
  ...vocabularyOverrides(words, terms),
  ...wordEdits.overrides,
});

/** The words of a stretch as they are captioned: neither cut nor hidden, corrected, without edge punctuation. */
export function correctedWords(transcript: Transcript, { start, end }: Span): Words {
  const words = keptWords(wordsInClip(transcript.words, start, end), transcript.wordEdits);
  return applyOverrides(words, effectiveOverrides({ ...transcript, words }));
}

/** All that is said and captioned, corrected, with its punctuation. Every clip card asks for the same list. */
export const quotedWords = memoizeLast(
  (words: Words, wordEdits: WordEdits, terms: readonly Term[]): Words =>
    applyOverrides(keptWords(words, wordEdits), effectiveOverrides({ words, wordEdits, terms }), {
      strip: false,
    }).map(withMark),
);
