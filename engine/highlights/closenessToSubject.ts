import type { Terms } from '../../shared/speech/terms.ts';

/**
 * How close each sentence is to what the whole recording is about: the cosine of their tf-idf vectors, where 1 is
 * reached by one sentence in ten.
 */
export function closenessToSubject({ bySentence, counts }: Terms): number[] {
  const rarity = (term: string): number => Math.log(1 + bySentence.length / counts.get(term)!);
  const cosines = bySentence.map((own) => {
    // Without the sentence itself, and as if it had a few words more: one word alone is no subject.
    const shared = own.reduce((sum, term) => sum + (counts.get(term)! - 1) * rarity(term) ** 2, 0);
    const length = own.reduce(
      (sum, term) => sum + rarity(term) ** 2,
      2 * Math.log(1 + bySentence.length) ** 2,
    );
    return shared / Math.sqrt(length);
  });
  const high = cosines.toSorted((a, b) => a - b)[Math.floor(cosines.length * 0.9)] || 1;
  return cosines.map((cosine) => Math.min(1.3, cosine / high));
}
