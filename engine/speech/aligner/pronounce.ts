import { guessPhones } from './guessPhones.ts';
import { readNumber } from './readNumber.ts';

/** Word in small letters → the ways to say it, each as phones between spaces. */
export type Dictionary = ReadonlyMap<string, readonly string[]>;

/** Every further way makes the aligner's search wider. */
const MOST_WAYS = 8;
const SIGNS: Record<string, string> = {
  '%': 'percent',
  '&': 'and',
  '+': 'plus',
  '@': 'at',
  '#': 'number',
  '°': 'degrees',
  '=': 'equals',
  '.': 'dot',
};
const MONEY: Record<string, string> = { $: 'dollars', '€': 'euros', '£': 'pounds' };
const LARGE = /^(?:thousand|[mb]illion|trillion)\b/i;
const ENDINGS = Object.entries({
  "'s": 'Z',
  "'ll": 'AH L',
  "'d": 'D',
  "'": '',
  s: 'Z',
  ed: 'D',
  ing: 'IH NG',
  ly: 'L IY',
  er: 'ER',
});
/** A number with its ending, a run of letters, or a sign that is spoken. */
const PARTS =
  /\d+(?:,\d{3})*(?:\.\d+)?(?:(?:st|nd|rd|th|s)\b)?|[a-z][a-z']*|[%&+@#°=]|(?<=\w)\.(?=[a-z]{2})/gi;

/** Reads the aligner's dictionary: lines of "word PHONES" and "word(2) PHONES". */
export function parseDictionary(text: string): Dictionary {
  const ways = new Map<string, string[]>();
  for (const [, word, phones] of text.matchAll(/^([^ (\n]+)\S* (.+)$/gm))
    ways.set(word!, [...(ways.get(word!) ?? []), phones!]);
  return ways;
}

function sayLetters(written: string, dictionary: Dictionary): readonly string[] {
  const word = written.toLowerCase();
  // Alone, "a" is the article; the letter is listed with a full stop.
  const letter = (one: string) => (dictionary.get(`${one}.`) ?? dictionary.get(one))?.[0] ?? guessPhones(one);
  const spelled = /^[A-Z]+$/.test(written) ? [[...word].map(letter).join(' ')] : [];
  const known = dictionary.get(word);
  if (known) return [...known, ...spelled];
  for (const [ending, phones] of ENDINGS) {
    const stem = word.endsWith(ending) && dictionary.get(word.slice(0, -ending.length));
    if (stem) return [`${stem[0]} ${phones}`.trim(), ...spelled];
  }
  for (let at = word.length - 3; at >= 3; at--) {
    const [first, second] = [dictionary.get(word.slice(0, at)), dictionary.get(word.slice(at))];
    if (first && second) return [`${first[0]} ${second[0]}`, guessPhones(word), ...spelled];
  }
  return [guessPhones(word), ...spelled];
}

function sayPart(part: string, dictionary: Dictionary): readonly string[] {
  if (!/^\d/.test(part)) return sayLetters(SIGNS[part] ?? part, dictionary);
  return readNumber(part.toLowerCase()).map((way) =>
    way
      .split(' ')
      .map((word) => sayLetters(word, dictionary)[0])
      .join(' '),
  );
}

/** For each written word, the ways in which it may have been said; always at least one. */
export function pronounce(words: readonly string[], dictionary: Dictionary): string[][] {
  return words.map((word, index) => {
    const plain = word.normalize('NFD').replace(/\p{M}/gu, '').replaceAll('’', "'");
    const parts = (plain.match(PARTS) ?? []).map((part) => sayPart(part, dictionary));
    // "$5" is "five dollars", and "$5 million" is "five million dollars"; people also leave the currency out.
    const sign = LARGE.test(word) ? words[index - 1]?.[0] : !LARGE.test(words[index + 1] ?? '') && word[0];
    const currency = sign && MONEY[sign];
    if (currency) parts.push([sayLetters(currency, dictionary)[0]!, '']);
    const ways = parts.reduce<string[]>(
      (before, part) =>
        before.flatMap((start) => part.map((end) => `${start} ${end}`.trim())).slice(0, MOST_WAYS),
      [''],
    );
    return [...new Set(ways.map((way) => way || 'AH'))];
  });
}
