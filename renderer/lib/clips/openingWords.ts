import { firstWhere } from '../../../shared/cuts/firstWhere.ts';

type Started = { start: number };

/** The index of the first word that starts at or after `t`. */
const lowerBound = (words: readonly Started[], t: number): number =>
  firstWhere(words, (word) => word.start >= t);

/** The first words from a time on, as a clip card shows them. */
export function firstWordsFrom(
  words: readonly (Started & { text: string })[],
  start: number,
  count = 8,
): string {
  const first = lowerBound(words, start);
  return words
    .slice(first, first + count)
    .map(({ text }) => text)
    .join(' ');
}
