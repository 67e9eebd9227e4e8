import { contentWords } from '../../shared/speech/contentWords.ts';

/** What the sentences of a recording are about. */
export interface Terms {
  /** The different content words of each sentence, without their endings. */
  bySentence: readonly (readonly string[])[];
  /** How many sentences hold each of them. */
  counts: ReadonlyMap<string, number>;
}

const stemOf = (word: string): string => word.replace(/(?<=\w{3})(?:'s|ies|ing|ed|e?s|[ey])$/, '');

export function findTerms(sentences: readonly string[]): Terms {
  const bySentence = sentences.map((text) => [...new Set(contentWords(text).map(stemOf))]);
  const counts = new Map<string, number>();
  for (const term of bySentence.flat()) counts.set(term, (counts.get(term) ?? 0) + 1);
  return { bySentence, counts };
}

/** 0 for a word that every sentence holds. */
export const rarityOf = ({ bySentence, counts }: Terms, term: string): number =>
  Math.log(bySentence.length / counts.get(term)!);
