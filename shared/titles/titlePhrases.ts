import { capital } from '../general/capital.ts';
import { memoizeWeak } from '../general/memoizeWeak.ts';
import { contentWords } from '../speech/contentWords.ts';
import { termsOf } from '../speech/terms.ts';
import { type Clause, clauseOf, plainText } from './clause.ts';
import { isAsked, type Part, partsOf } from './forms.ts';
import { pointingWords } from './pointing.ts';
import { shorten } from './shorten.ts';
import { tidySpeech } from './tidySpeech.ts';
import { isConditional, isUnfit } from './unsaid.ts';
import { weighTitle } from './weighTitle.ts';

interface TitlePhrase {
  text: string;
  /** How well it reads as a title: above 0 mostly well, below -1 hardly ever. */
  weight: number;
  /** What it is about. */
  terms: readonly string[];
}

const LONGEST_TITLE = 64;
const LEAST_WORDS = 3;
/** Without full stops an hour of talk is one sentence, and reading it whole would take minutes. */
const MOST_READ = 200;

const small = (text: string): string =>
  /^I\b/.test(text) ? text : text.charAt(0).toLowerCase() + text.slice(1);

function titleOf(clause: Clause, part: Part): TitlePhrase | null {
  const { form, from, to, lead } = part;
  const said = clause.words
    .slice(from, to)
    .map(({ text, pauses }, at) => (pauses && at < to - from - 1 ? `${text},` : text));
  const text = shorten(lead ? `${lead} ${small(said.join(' '))}` : said.join(' '));
  const { unnamed, named } = pointingWords(clause, from, to);
  const left = plainText(clause, to);
  const plain = text.toLowerCase();
  const isRefused =
    unnamed > 0 ||
    text.length > LONGEST_TITLE ||
    text.split(' ').length < LEAST_WORDS ||
    contentWords(text).length === 0 ||
    isUnfit(plain) ||
    (/\bnot (?:just|only|whether|because)\b/.test(plain) && left.startsWith('but')) ||
    // "You can scale forever (if you hire well)"
    (!isAsked(form) && isConditional(left.replace(/\b(?:(?:but|because|so)\b|(?:and|or) if\b).*/, '')));
  if (isRefused) return null;
  return {
    text: capital(text) + (isAsked(form) ? '?' : ''),
    weight: weighTitle(text, part, named),
    terms: termsOf(text),
  };
}

/** What of a sentence can be read alone as a title, best first; remembered for each sentence. */
export const titlePhrases = memoizeWeak(({ text }: { text: string }): readonly TitlePhrase[] =>
  tidySpeech(text)
    .flatMap(({ words, broken }) => {
      const isCut = words.length > MOST_READ;
      const clause = clauseOf(
        words.slice(0, MOST_READ),
        /\?!*["”’']*$/.test(text) && !isCut,
        broken || isCut,
      );
      return partsOf(clause).flatMap((part) => titleOf(clause, part) ?? []);
    })
    .sort((a, b) => b.weight - a.weight),
);
