import { expect, test } from 'vitest';
import { withinBytes } from './withinBytes.ts';

test.each([
  ['talk', 4, 'talk'],
  ['talk', 3, 'tal'],
  ['日本語', 8, '日本'],
  ['é🎬', 5, 'é'],
  ['é🎬', 6, 'é🎬'],
])('%s within %i bytes is %s', (text, limit, expected) => {
  expect(withinBytes(text, limit)).toBe(expected);
});
