import { expect, test } from 'vitest';
import { contentRect } from './contentRect.ts';

test.each<[string, [number, number, number, number], object]>([
  ['a wide video in a square', [400, 400, 1920, 1080], { left: 0, top: 87.5, width: 400, height: 225 }],
  ['a tall video in a wide box', [400, 200, 100, 200], { left: 150, top: 0, width: 100, height: 200 }],
  ['a video of unknown size', [400, 200, 0, 0], { left: 0, top: 0, width: 400, height: 200 }],
])('%s', (_, sizes, expected) => {
  expect(contentRect(...sizes)).toEqual(expected);
});
