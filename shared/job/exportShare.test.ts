import { expect, it } from 'vitest';
import { exportShare, PLANNED_PCT } from './exportShare.ts';

it('gives most of the bar to making the video, and never runs backwards', () => {
  const shares = [0, 0.4, PLANNED_PCT, PLANNED_PCT + 0.001, 0.94, 1].map(exportShare);
  expect(shares).toEqual(shares.toSorted((a, b) => a - b));
  expect([shares[0], shares.at(-1)]).toEqual([0, 1]);
  expect(exportShare(PLANNED_PCT)).toBeLessThan(0.25);
});
