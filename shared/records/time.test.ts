import { expect, test } from 'vitest';
import { roundMs } from './time.ts';

test('every half millisecond goes upward and everything below it down, hours into a recording too', () => {
  const wrong: number[] = [];
  for (const from of [0, 14_400_000])
    for (let ms = from; ms < from + 20_000; ms++) {
      const [half, less] = [(ms * 10 + 5) / 10_000, (ms * 1000 + 499) / 1_000_000];
      if (roundMs(half) !== (ms + 1) / 1000 || roundMs(less) !== ms / 1000) wrong.push(half);
    }
  expect(wrong).toEqual([]);
});
