import { sum } from '../general/sum.ts';
import { contentWords } from '../speech/contentWords.ts';
import { FORMS, type Part } from './forms.ts';
import { wordsWorth } from './titleWords.ts';

/** What its beginning, its marks and its names add. */
const RULES: readonly (readonly [RegExp, number])[] = [
  [/\b(?:not|never|no|nobody|none|nothing|cannot|\w+n't)\b/i, 0.8],
  [/^you\b(?! (?:can't|cannot|should|shouldn't|must|never)\b)/i, -0.4],
  [/ your?\b/, 0.2],
  [/^I\b/i, -0.6],
  [/^we\b/i, -0.4],
  [/^t?here\b/i, -0.6],
  [/,/, -0.8],
  // A name.
  [/ (?!I\b)[A-Z]/, -0.4],
];

/**
 * How well it reads as a title: above 0 mostly well, below -1 hardly ever. A linear model, fitted like `titleWords.ts`.
 * `named` counts the words that point at something in the title itself.
 */
export function weighTitle(text: string, { form, cost, whole }: Part, named: number): number {
  const rules = RULES.map(([pattern, worth]) => (pattern.test(text) ? worth : 0));
  return (
    -1.7 +
    FORMS[form] +
    sum(rules) +
    wordsWorth(text.toLowerCase()) +
    0.23 * Math.min(5, new Set(contentWords(text)).size) +
    0.008 * text.length -
    0.019 * Math.max(0, text.length - 42) -
    2 * cost -
    0.9 * named -
    (whole ? 0 : 0.2)
  );
}
