import type { TidyWord } from './tidySpeech.ts';
import { wordKinds } from './wordKinds.ts';

/** What is said in one go, with its grammar. Places count words; `to` is the one after the last. */
export interface Clause {
  words: readonly TidyWord[];
  /** One letter a word, see `WordKind`. */
  kinds: string;
  /** A question mark follows. */
  asks: boolean;
  /** The speaker left it unfinished. */
  broken: boolean;
}

export const clauseOf = (words: readonly TidyWord[], asks: boolean, broken: boolean): Clause => ({
  words,
  kinds: wordKinds(words),
  asks,
  broken,
});

/** In small letters and without marks, for patterns. */
export const plainText = ({ words }: Clause, from: number, to = words.length): string =>
  words
    .slice(from, to)
    .map(({ plain }) => plain)
    .join(' ');

export const countWords = (text: string): number => (text === '' ? 0 : text.trim().split(' ').length);
