/*
 * Finds the transcript words that are heard in the cut and gives them its times. `placedWords`
 * does the shared work: it takes each interview's kept words and places them on the pieces, so
 * captions and lookups agree on which words exist. Word times stay in the interview's seconds
 * until a caller adds `shift`.
 */
import type { WordToCaption } from '../../../../shared/caption/phrases.ts';
import { markAfter, punctuationOf } from '../../../../shared/caption/punctuation.ts';
import { keptWords } from '../../../../shared/cuts/wordEdits.ts';
import { overrideKey } from '../../../../shared/cuts/wordKeys.ts';
import { roundMs } from '../../../../shared/records/time.ts';
import type { TranscriptWord } from '../../../../shared/records/words.ts';
import { placeWords } from '../../pieces/masterTime.ts';
import { displayText } from '../../words/displayText.ts';
import type { StreetPiece, StreetSource } from './records.ts';

type Sources = readonly StreetSource[];
type Pieces = readonly StreetPiece[];

interface PlacedStreetWord {
  src: StreetSource;
  word: TranscriptWord;
  /** Takes the word's times to the cut's seconds. */
  shift: number;
}

/** The words that play whole and aren't hidden, in play order. */
function placedWords(pieces: Pieces, sources: Sources): PlacedStreetWord[] {
  // Prepared once per interview, because several pieces may come from the same one.
  const kept = new Map(sources.map((src) => [src.id, { src, words: keptWords(src.words, src.edits) }]));
  // Pieces of an unknown interview are dropped here, which is what lets the lookups below do
  // without a check. The `id` passed on is the interview's, not a segment's.
  const spans = pieces.flatMap(({ sourceId: id, start, end, at }) =>
    kept.has(id) ? { piece: { id, start, end }, start, end, at } : [],
  );
  return placeWords(spans, ({ id }) => kept.get(id)!.words).map(({ span, word, shift }) => ({
    src: kept.get(span.piece.id)!.src,
    word,
    shift,
  }));
}

/** The words as the captions show them, in the cut's seconds. */
export const assembledWords = (pieces: Pieces, sources: Sources): WordToCaption[] =>
  placedWords(pieces, sources).map(({ src, word, shift }) => ({
    text: displayText(word.text, src.edits.overrides[overrideKey(word)]),
    start: roundMs(word.start + shift),
    end: roundMs(word.end + shift),
    ...punctuationOf({ punctuation: markAfter(word.text) }),
  }));

/** The word that starts at a second of the cut. */
export function sourceWordAt(
  pieces: Pieces,
  sources: Sources,
  masterSec: number,
): { sourceId: string; word: TranscriptWord } | null {
  // Both sides are rounded to milliseconds, since adding the shift leaves float residue: 12.3 − 7
  // is not exactly 5.3. Only a word's start matches; a time in its middle finds nothing.
  const found = placedWords(pieces, sources).find(
    ({ word, shift }) => roundMs(word.start + shift) === roundMs(masterSec),
  );
  return found ? { sourceId: found.src.id, word: found.word } : null;
}
