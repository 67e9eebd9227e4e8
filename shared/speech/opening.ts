import { isFiller } from '../cuts/wordKeys.ts';
import { wordSet } from './contentWords.ts';
import { plainWord } from './sentences.ts';

const RUN_UP = wordSet('and but so yeah yep okay ok oh anyway plus');
/** Without their comma these begin a sentence: "No one", "Right now", "Like a child". */
const RUN_UP_WITH_COMMA = wordSet(
  'well now yes no right like look see also actually basically again then exactly absolutely sure',
);
const RUN_UP_PAIRS = /^(?:you know,|i mean,?|all right,|and then,?|and also,?)$/;
/** Here "so" means "very", or belongs to the next word. */
const SO_PHRASE = /^so (?:many|much|far|few|long)\b/;

const LEANING =
  wordSet(`and but or so because cause which also then plus otherwise therefore however though whereas instead
  yes no yeah right exactly like he she it they that this those these him her them his its their there such same another both`);

/** How many words a speaker says before the sentence really begins: "So,", "Yeah, and, um,". */
export function runUp(words: readonly string[]): number {
  let at = 0;
  for (;;) {
    const word = words[at] ?? '';
    const [plain, pair] = [plainWord(word), `${word} ${words[at + 1] ?? ''}`.toLowerCase()];
    const isRunUp =
      RUN_UP.has(plain) || isFiller(word) || (RUN_UP_WITH_COMMA.has(plain) && word.endsWith(','));
    const length = RUN_UP_PAIRS.test(pair) ? 2 : Number(isRunUp && !SO_PHRASE.test(pair));
    if (length === 0 || at + length >= words.length) return at;
    at += length;
  }
}

/** Whether these words begin with one that leans on what was said before. */
export const leansBack = ([first = '', second = '']: readonly string[]): boolean =>
  LEANING.has(plainWord(first).replace(/'.*/, '')) && `${first} ${second}`.toLowerCase() !== 'no one';
