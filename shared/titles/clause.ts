import type { TidyWord } from './tidySpeech.ts';
import { wordKinds } from './wordKinds.ts';

/** What is said in one go, with its grammar. Places count words; `to` is the one after the last. */
export interface Clause {
  words: readonly TidyWord[];
  /** In small letters and without marks, for patterns. */
  plain: string;
  /** Where each word begins in `plain`, and where one after the last would. */
  offsets: readonly number[];
  /** One letter a word, see `WordKind`. */
  kinds: string;
  /** A question mark follows. */
  asks: boolean;
  /** The speaker left it unfinished. */
  broken: boolean;
}

export function clauseOf(words: readonly TidyWord[], asks: boolean, broken: boolean): Clause {
  const offsets = [0];
  for (const { plain } of words) offsets.push(offsets.at(-1)! + plain.length + 1);
  const plain = words.map((word) => word.plain).join(' ');
  return { words, plain, offsets, kinds: wordKinds(words), asks, broken };
}

export const plainText = ({ words, plain, offsets }: Clause, from: number, to = words.length): string =>
  plain.slice(offsets[from], Math.max(offsets[from]!, offsets[to]! - 1));

export const countWords = (text: string): number => (text === '' ? 0 : text.trim().split(' ').length);
