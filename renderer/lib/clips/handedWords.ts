import { punctuationOf } from '../../../shared/caption/punctuation.ts';
import { endEdgeKey, startEdgeKey } from '../../../shared/cuts/holeEdges.ts';
import { isCut, isHidden, setCut, setHidden } from '../../../shared/cuts/wordEdits.ts';
import { gapKey } from '../../../shared/cuts/wordKeys.ts';
import { cutGapPlaces } from '../../../shared/cuts/wordPlaces.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS, type PreviewWord, type WordEdits } from '../../../shared/records/words.ts';
import { speakerFields, wordsInClip } from '../words/clipWords.ts';
import { correctedWords, type Transcript } from './correctedWords.ts';

/**
 * A highlight's words as Edit gets them: corrected, with what is hidden and cut marked as such. Left out, hidden words
 * would count as silence there, which Tighten removes, and what was cut would be heard again.
 */
export function handedWords(
  transcript: Transcript,
  highlight: Span,
): { words: PreviewWord[]; wordEdits: WordEdits } {
  const edits = transcript.wordEdits;
  const said = wordsInClip(transcript.words, highlight.start, highlight.end);
  const everything = { ...transcript, wordEdits: { ...edits, hidden: [], cut: [] } };
  // Edits name a word by its text, so they are all written anew for the corrected ones.
  const shown = correctedWords(everything, highlight);
  const cut = shown.filter((_, at) => isCut(edits, said[at]!));
  const struck = shown.filter((_, at) => isHidden(edits, said[at]!));
  const cutGaps = cutGapPlaces(said, edits, false).map(({ left, right }) =>
    gapKey(shown[left]!, shown[right]!),
  );
  const cutEdges = said.flatMap((word, at) =>
    [startEdgeKey, endEdgeKey].flatMap((keyOf) => {
      const sec = edits.cutEdges?.[keyOf(word)];
      return sec === undefined ? [] : [[keyOf(shown[at]!), sec] as const];
    }),
  );
  return {
    words: shown.map((word) => ({
      word: word.text,
      start: word.start,
      end: word.end,
      ...speakerFields(word),
      ...punctuationOf(word),
    })),
    wordEdits: {
      ...setCut(setHidden(EMPTY_EDITS, struck, true), cut, true),
      cutGaps,
      ...(cutEdges.length > 0 && { cutEdges: Object.fromEntries(cutEdges) }),
    },
  };
}
