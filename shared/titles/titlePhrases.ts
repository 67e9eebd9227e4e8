import { memoizeWeak } from '../general/memoizeWeak.ts';
import { contentWords } from '../speech/contentWords.ts';
import { wholePhrases } from './wholePhrases.ts';

export interface TitlePhrase {
  text: string;
  /** How well it reads as a title: from 1 up mostly well, below 0.4 hardly ever. */
  weight: number;
}

const LONGEST_TITLE = 64;

function weigh(text: string, question: boolean): number {
  const content = contentWords(text).length;
  return 0.6 + (question ? 0.5 : 0) + (content >= 3 ? 0.2 : 0) - (content < 2 ? 0.3 : 0);
}

/** What of a sentence can be read alone as a title, best first; remembered for each sentence. */
export const titlePhrases = memoizeWeak(
  ({ text, question }: { text: string; question: boolean }): readonly TitlePhrase[] =>
    wholePhrases(text, question)
      .filter((phrase) => phrase.text.length <= LONGEST_TITLE)
      .map((phrase) => ({ text: phrase.text, weight: weigh(phrase.text, question) }))
      .sort((a, b) => b.weight - a.weight),
);
