import { contentWords } from '../../shared/speech/contentWords.ts';

const stemOf = (word: string): string => word.replace(/(?<=\w{3})(?:'s|ies|ing|ed|e?s|[ey])$/, '');

const tally = (terms: readonly string[]): Map<string, number> => {
  const counts = new Map<string, number>();
  for (const term of terms) counts.set(term, (counts.get(term) ?? 0) + 1);
  return counts;
};

/**
 * How close each sentence is to what the whole recording is about: the cosine of their tf-idf vectors, where 1 is
 * reached by one sentence in ten.
 */
export function closenessToSubject(sentences: readonly string[]): number[] {
  const terms = sentences.map((text) => [...new Set(contentWords(text).map(stemOf))]);
  const counts = tally(terms.flat());
  const rarity = (term: string): number => Math.log(1 + sentences.length / counts.get(term)!);
  const cosines = terms.map((own) => {
    // Without the sentence itself, and as if it had a few words more: one word alone is no subject.
    const shared = own.reduce((sum, term) => sum + (counts.get(term)! - 1) * rarity(term) ** 2, 0);
    const length = own.reduce(
      (sum, term) => sum + rarity(term) ** 2,
      2 * Math.log(1 + sentences.length) ** 2,
    );
    return shared / Math.sqrt(length);
  });
  const high = cosines.toSorted((a, b) => a - b)[Math.floor(cosines.length * 0.9)] || 1;
  return cosines.map((cosine) => Math.min(1.3, cosine / high));
}
