/*
 * Checks how corrections are learned, forgotten and applied, with words compared by a key without
 * case or outer punctuation.
 */
import { expect, it } from 'vitest';
import { forgetTerm, learnTerm, type Term, vocabularyOverrides } from './terms.ts';

const learned = (...pairs: [string, string][]) =>
  pairs.reduce<readonly Term[]>((terms, [from, to]) => learnTerm(terms, from, to), []);

it('learns a correction once, the newest last', () => {
  // 'Teh' shares its key with 'teh', so the older entry goes and the new one joins at the end.
  const terms = learned(['teh', 'the'], ['adn', ' and '], ['Teh', 'then']);
  expect(terms).toEqual([
    { from: 'adn', to: 'and' },
    { from: 'Teh', to: 'then' },
  ]);
  expect(forgetTerm(terms, 'TEH.')).toEqual([{ from: 'adn', to: 'and' }]);
});

it.each([
  ['hello', 'Hello,'],
  ['hello', ' '],
  ['…', 'so'],
])('learns nothing from %j that reads %j', (from, to) => {
  const terms = learned(['teh', 'the']);
  expect(learnTerm(terms, from, to)).toBe(terms);
});

it('corrects every word that was heard the same, whatever stands around it', () => {
  const words = ['Teh.', "'teh'", 'end'].map((text, i) => ({ text, start: i, end: i + 1 }));
  // Apostrophes are part of a key, so the quoted word doesn't match and only the first is
  // corrected.
  expect(vocabularyOverrides(words, learned(['teh', 'the']))).toEqual({ '0|Teh.': 'the' });
});
