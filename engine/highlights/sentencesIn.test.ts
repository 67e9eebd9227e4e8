import { expect, it } from 'vitest';
import { sentencesIn } from './sentencesIn.ts';

const words = 'Cold rooms are quiet. Never paint a wet wall. Dry it first.'
  .split(' ')
  .map((text, at) => ({ text, start: at, end: at + 0.8 }));

it.each([
  ['that begins and ends between sentences', 4, 9, 'Never paint a wet wall.'],
  ['that cuts off one word on each side', 5, 11, 'Never paint a wet wall. Dry it first.'],
  ['that reaches only a little into the neighbours', 3, 10, 'Never paint a wet wall.'],
  ['within one sentence', 5.5, 6.5, 'Never paint a wet wall.'],
  ['where nobody speaks', 20, 30, ''],
])('a search range %s holds whole sentences', (_, start, end, said) => {
  const found = sentencesIn(words, { start, end });
  expect(found.map(({ text }) => text).join(' ')).toBe(said);
});
