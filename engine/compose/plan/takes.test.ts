import { expect, test } from 'vitest';
import type { Panes } from '../video/framedFrames.ts';
import { takesOf } from './takes.ts';

const frames = (count: number, at: (frame: number) => Panes): Panes[] =>
  Array.from({ length: count }, (_, frame) => at(frame));
const crop = (x: number, w: number): Panes => [{ x, y: 0, w, h: (w * 16) / 9 }];

test('crops of one size are one take however they move; a zoom is one take up to the next jump', () => {
  const takes = takesOf([
    ...frames(60, (i) => crop(i < 30 ? i : 900 + i, 600)),
    ...frames(8, (i) => crop(960, 600 - i * 20)),
    ...frames(40, () => crop(960, 440)),
    ...frames(30, (i) => crop(100, 600 - i)),
    ...frames(30, (i) => crop(1000, 600 - i)),
    ...frames(20, () => [crop(0, 600)[0]!, crop(900, 600)[0]!]),
  ]);
  expect(takes.map(({ from, count, panes }) => [from, count, panes.length])).toEqual([
    [0, 61, 1],
    [61, 7, 1],
    [68, 40, 1],
    [108, 30, 1],
    [138, 30, 1],
    [168, 20, 2],
  ]);
  expect(takes.every(({ count, panes }) => panes.every((rects) => rects.length === count))).toBe(true);
});
