import type { Span } from '../records/time.ts';
import { findSentences } from '../speech/sentences.ts';
import { titlePhrases } from './titlePhrases.ts';

/** A weaker phrase says less than no title: of those, four in five were useless. */
const LEAST_WEIGHT = 0.4;

interface Sentence {
  text: string;
  /** How much it makes one want to go on listening, where that is known. */
  worth?: number;
}

/** The best phrase of what is said; empty when none reads well alone. */
export function titleFor(sentences: readonly Sentence[]): string {
  const phrases = sentences.flatMap((sentence, at) =>
    titlePhrases(sentence)
      // Nobody answers the last question.
      .filter(({ text }) => at < sentences.length - 1 || !text.endsWith('?'))
      .map(({ text, weight }) => ({ text, weight, total: weight + 0.1 * (sentence.worth ?? 0) })),
  );
  const [best] = phrases.filter(({ weight }) => weight >= LEAST_WEIGHT).sort((a, b) => b.total - a.total);
  return best?.text ?? '';
}

/** A title for these words, as they were said; empty when nothing in them reads well alone. */
export const writeTitle = (words: readonly (Span & { text: string })[]): string =>
  titleFor(
    findSentences(words).map(({ from, to }) => ({
      text: words
        .slice(from, to)
        .map(({ text }) => text)
        .join(' '),
    })),
  );
