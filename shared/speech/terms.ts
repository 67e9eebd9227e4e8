import { contentWords } from './contentWords.ts';

/** What the sentences of a recording are about. */
export interface Terms {
  bySentence: readonly (readonly string[])[];
  /** How many sentences hold each of them. */
  counts: ReadonlyMap<string, number>;
}

const stemOf = (word: string): string => word.replace(/(?<=\w{3})(?:'s|ies|ing|ed|e?s|[ey])$/, '');

/** The different content words of a text, without their endings. */
export const termsOf = (text: string): string[] => [...new Set(contentWords(text).map(stemOf))];

export function countTerms(bySentence: readonly (readonly string[])[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const term of bySentence.flat()) counts.set(term, (counts.get(term) ?? 0) + 1);
  return counts;
}

export function findTerms(sentences: readonly string[]): Terms {
  const bySentence = sentences.map(termsOf);
  return { bySentence, counts: countTerms(bySentence) };
}

/** 0 for a word that every sentence holds. */
export const rarityOf = ({ bySentence, counts }: Terms, term: string): number =>
  Math.log(bySentence.length / counts.get(term)!);
