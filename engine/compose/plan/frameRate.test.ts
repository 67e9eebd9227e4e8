import { expect, test } from 'vitest';
import { outputRate } from './frameRate.ts';

const rate = (num: number, den = 1) => ({ num, den });
const source = (stamped: ReturnType<typeof rate>, average = stamped) => ({
  frameRate: stamped,
  averageRate: average,
});

test.each([
  ['an even source keeps its rate', source(rate(30000, 1001)), 'source', rate(30000, 1001)],
  ['a slow webcam too', source(rate(15)), 'source', rate(15)],
  ['a phone that dropped frames', source(rate(30), rate(2871, 100)), 'source', rate(30)],
  ['a screen recorder that skips what stands still', source(rate(30), rate(12)), 'source', rate(30)],
  ['time stamps in milliseconds say nothing', source(rate(1000), rate(247, 10)), 'source', rate(25)],
  ['a cap never raises', source(rate(25)), '30', rate(25)],
  ['a capped rate keeps every second frame', source(rate(60000, 1001)), '30', rate(60000, 2002)],
  ['or every fourth', source(rate(240)), '60', rate(240, 4)],
  ['50 becomes 25', source(rate(50)), '30', rate(50, 2)],
  ['what no division brings near the cap takes the cap', source(rate(90)), '60', rate(60)],
] as const)('%s', (_, video, cap, expected) => {
  expect(outputRate([video], cap)).toEqual(expected);
});
