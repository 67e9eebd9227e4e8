import { memoizeWeak } from '../general/memoizeWeak.ts';
import { sum } from '../general/sum.ts';
import type { Span } from '../records/time.ts';
import { findSentences } from '../speech/sentences.ts';
import { countTerms, termsOf } from '../speech/terms.ts';
import { titlePhrases } from './titlePhrases.ts';

/** A weaker phrase says less than no title. */
const LEAST_WEIGHT = -0.6;
/** What a title gains by speaking of the same as the rest. */
const SUBJECT = { share: 1.75, most: 0.5, again: 0.7 };

interface Sentence {
  text: string;
}

/** Remembered: each cut in the page asks for a title anew. */
const sentenceTerms = memoizeWeak(({ text }: Sentence) => termsOf(text));

/** The best phrase of what is said; empty when none reads well alone. */
export function titleFor(sentences: readonly Sentence[]): string {
  const said = sentences.map(sentenceTerms);
  const counts = countTerms(said);
  const all = said.flat().length;
  const subjectWorth = (terms: readonly string[]): number => {
    const own = terms.map((term) => counts.get(term) ?? 0);
    const again = own.filter((count) => count > 1).length;
    return Math.min(SUBJECT.most, (SUBJECT.share * sum(own)) / all) + (SUBJECT.again * again) / own.length;
  };
  const [best] = sentences
    .flatMap((sentence, at) =>
      // Nobody answers the last question.
      titlePhrases(sentence).filter(({ text }) => at < sentences.length - 1 || !text.endsWith('?')),
    )
    .map(({ text, weight, terms }) => ({ text, weight: weight + subjectWorth(terms) }))
    .filter(({ weight }) => weight >= LEAST_WEIGHT)
    .sort((a, b) => b.weight - a.weight);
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
