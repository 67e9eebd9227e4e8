import { expect, test } from 'vitest';
import { saidWords } from '../../tests/drivers/records/saidWords.ts';
import { findFalseStarts } from './falseStarts.ts';
import { findMoments } from './moments.ts';

/** What would be taken out, with "/" for a moment's hesitation. */
const abandoned = (text: string): string[] => {
  const parts = text.split(' / ');
  let at = 0;
  const words = parts.flatMap((part) => {
    const said = saidWords(part).map((word) => ({ ...word, start: word.start + at, end: word.end + at }));
    at = said.at(-1)!.end + 0.3;
    return said;
  });
  return findFalseStarts(words).map(({ from, to }) =>
    words
      .slice(from, to + 1)
      .map((word) => word.text)
      .join(' '),
  );
};

test.each([
  ['And then I went to the I went to the station.', ['I went to the']],
  ['We need to we need to talk about it.', ['We need to']],
  ['I gave it to my I sold the car.', ['I gave it to my']],
  ['We drove with um we took the train.', ['We drove with um']],
  ['So we were / so we left early that day.', ['So we were']],
  ['I think I think we can and he wanted the he wanted more.', ['I think', 'he wanted the']],
])('finds what was begun again in "%s"', (text, found) => {
  expect(abandoned(text)).toEqual(found);
});

test.each([
  'The more you give the more you get.',
  'It was the start of the show and the end of the day.',
  'He is one of the best of the best.',
  'I have a dream. I have a dream today.',
  'To be or not to be is the question.',
  'I left because I was tired and I know that I can.',
  'We went home so we could sleep.',
  'I wanted one thing and after nearly ten long years of hard work with I got it.',
])('leaves "%s" alone', (text) => {
  expect(abandoned(text)).toEqual([]);
});

test('picks the words that strike, apart from each other', () => {
  const dull = 'We walked over to the shop on the corner. '.repeat(5);
  const words = saidWords(
    `Welcome back to the show. The secret is that nobody cares. That was the worst. ${dull}Then we lost two million dollars. ${dull}`.trim(),
  );
  expect(findMoments(words).map(({ at }) => words[at]!.text)).toEqual(['secret', 'lost']);
  expect(findMoments([])).toEqual([]);
});
