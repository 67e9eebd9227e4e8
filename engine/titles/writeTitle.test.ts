import { expect, test } from 'vitest';
import { bareWord } from '../../shared/caption/bareWord.ts';
import { saidWords } from '../../tests/drivers/saidWords.ts';
import { writeTitle } from './writeTitle.ts';

const TALK =
  'Welcome back to the show. And why did you stop? Because small teams talk. The secret is to say no.';

test.each([
  ['accurate', TALK, 'Why did you stop?'],
  ['exaggerated', TALK, 'The secret is to say no!'],
  ['super', TALK, "You won't believe this: The secret is to say no!"],
  ['accurate', '', ''],
] as const)('%s: %s', (intensity, text, title) => {
  const words = text ? saidWords(text) : [];
  expect(writeTitle(words, intensity)).toBe(title);
  // Words that the job brings have lost their marks: the pauses tell the sentences.
  expect(
    writeTitle(
      words.map((word) => ({ ...word, text: bareWord(word.text) })),
      intensity,
    ),
  ).toBe(title);
});

test('a sentence too long for a title is cut between words', () => {
  const title = writeTitle(saidWords(`${'wonderful people '.repeat(12)}came.`), 'accurate');
  expect(title).toMatch(/ people…$| wonderful…$/);
  expect(title.length).toBeLessThanOrEqual(64);
});
