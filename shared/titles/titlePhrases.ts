import { capital } from '../general/capital.ts';
import { memoizeWeak } from '../general/memoizeWeak.ts';
import { contentWords } from '../speech/contentWords.ts';
import { beginnings } from './beginnings.ts';
import { type Clause, clauseOf, plainText } from './clause.ts';
import { type Part, partsOf } from './forms.ts';
import { pointingWords } from './pointing.ts';
import { shorten } from './shorten.ts';
import { tidySpeech } from './tidySpeech.ts';
import { isConditional, isUnfit } from './unsaid.ts';
import { weighTitle } from './weighTitle.ts';

export interface TitlePhrase {
  text: string;
  /** How well it reads as a title: from 1 up mostly well, below 0.4 hardly ever. */
  weight: number;
}

const LONGEST_TITLE = 64;
const LEAST_WORDS = 3;

function titleOf(clause: Clause, part: Part): TitlePhrase | null {
  const { form, from, to, lead } = part;
  const said = clause.words
    .slice(from, to)
    .map(({ text, pauses }, at) => (pauses && at < to - from - 1 ? `${text},` : text));
  const text = shorten([lead, ...said].join(' ').trim());
  const { unnamed, named } = pointingWords(clause, from, to);
  const conditions = plainText(clause, to).replace(/\b(?:but|because)\b.*/, '');
  const isRefused =
    unnamed > 0 ||
    text.length > LONGEST_TITLE ||
    text.split(' ').length < LEAST_WORDS ||
    contentWords(text).length === 0 ||
    isUnfit(text.toLowerCase()) ||
    // "You can scale forever (if you hire well)"
    (form !== 'question' && isConditional(conditions));
  if (isRefused) return null;
  return {
    text: capital(text) + (form === 'question' ? '?' : ''),
    weight: Math.round(100 * weighTitle(text, part, named)) / 100,
  };
}

/** What of a sentence can be read alone as a title, best first; remembered for each sentence. */
export const titlePhrases = memoizeWeak(({ text }: { text: string }): readonly TitlePhrase[] =>
  tidySpeech(text)
    .flatMap(({ words, broken }) => {
      const clause = clauseOf(words, /\?["”’']*$/.test(text), broken);
      return partsOf(clause, beginnings(clause)).flatMap((part) => titleOf(clause, part) ?? []);
    })
    .sort((a, b) => b.weight - a.weight),
);
