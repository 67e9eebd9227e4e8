import { punctuationOf } from '../../../shared/caption/punctuation.ts';
import { isCut, isHidden, setCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../../shared/records/words.ts';
import { speakerFields, wordsInClip } from '../words/clipWords.ts';
import { correctedWords, type Transcript } from './correctedWords.ts';

/**
 * A highlight's words as Edit gets them: corrected, the hidden and the cut ones marked as such. Left out, hidden words
 * would count as silence there, which Tighten removes, and cut ones would be heard again.
 */
export function handedWords(
  transcript: Transcript,
  highlight: Span,
): { words: PreviewWord[]; wordEdits: WordEdits } {
  const edits = transcript.wordEdits;
  const said = wordsInClip(transcript.words, highlight.start, highlight.end);
  const everything = { ...transcript, wordEdits: { ...edits, hidden: [], cut: [] } };
  const shown = correctedWords(everything, highlight);
  const cut = shown.filter((_, at) => isCut(edits, said[at]!));
  const struck = shown.filter((_, at) => isHidden(edits, said[at]!));
  return {
    words: shown.map((word) => ({
      word: word.text,
      start: word.start,
      end: word.end,
      ...speakerFields(word),
      ...punctuationOf(word),
    })),
    wordEdits: setCut(setHidden(EMPTY_EDITS, struck, true), cut, true),
  };
}
