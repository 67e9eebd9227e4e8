import { expect, test } from 'vitest';
import { frozen } from '../../tests/drivers/records/frozen.ts';
import { cropAt, rectAt } from './rectAt.ts';

const keyframes = frozen([
  { t: 1, x: 0, y: 0 },
  { t: 3, x: 100, y: 20, w: 40, h: 60 },
  { t: 3, x: 500, y: 20, w: 40, h: 60 },
  { t: 5, x: 600, y: 20, w: 20, h: 60 },
]);

test.each([
  ['before the first', 0, { x: 0, y: 0, w: 20, h: 30 }],
  ['between two, size included', 2, { x: 50, y: 10, w: 30, h: 45 }],
  ['at a jump, still before it', 3, { x: 100, y: 20, w: 40, h: 60 }],
  ['after a jump', 4, { x: 550, y: 20, w: 30, h: 60 }],
  ['after the last', 9, { x: 600, y: 20, w: 20, h: 60 }],
])('%s', (_, t, rect) => {
  expect(rectAt(keyframes, t, 20, 30)).toEqual(rect);
});

test('a crop without keyframes sits in the corner with its own size', () => {
  expect(cropAt({ track: 0, w: 8, h: 9, keyframes: [] }, 4)).toEqual({ x: 0, y: 0, w: 8, h: 9 });
});
