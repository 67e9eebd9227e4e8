import { expect, test } from 'vitest';
import { parseDictionary, pronounce } from './pronounce.ts';

/** Each word sounds as it is written, in capitals. */
const dictionary = parseDictionary(
  `a and one two five twenty first nineteen ninety hundred million point percent dollars eighties cafe start up b. c.`
    .split(' ')
    .map((word) => `${word} ${word.toUpperCase()}`)
    .join('\n'),
);

test.each([
  ['1995,', 'NINETEEN NINETY FIVE'],
  ['120', 'A HUNDRED AND TWENTY'],
  ['2.5%', 'TWO POINT FIVE PERCENT'],
  ['21st', 'TWENTY FIRST'],
  ['80s', 'EIGHTIES'],
  ['$5', 'FIVE DOLLARS'],
  ['$2 million', 'MILLION DOLLARS'],
  ['"Café’s', 'CAFE Z'],
  ['start-up', 'START UP'],
  ['BBC', 'B. B. C.'],
  ['Shike', 'SH AY K'],
  ['日本', 'AH'],
])('"%s" may end in %s', (text, phones) => {
  expect(pronounce(text.split(' '), dictionary).at(-1)).toContain(phones);
});
