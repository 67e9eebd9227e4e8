import { expect, it } from 'vitest';
import { fmtClock } from './fmtClock.ts';

it.each([
  [226.9, '3:46'],
  [59.9996, '1:00'],
  [0, '0:00'],
  [Number.NaN, '0:00'],
])('tells %d s as %s', (sec, text) => {
  expect(fmtClock(sec)).toBe(text);
});
