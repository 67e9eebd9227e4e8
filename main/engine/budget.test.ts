import { expect, it } from 'vitest';
import { resourceBudget, resourceEnvFor } from './budget.ts';

const GIB = 2 ** 30;

it.each([
  [0, 0, null, 'mid', 2, 3, 3, 1],
  [4, 16, false, 'low', 1, 3, 3, 1],
  [8, 8, false, 'low', 1, 6, 6, 2],
  [8, 16, false, 'mid', 2, 6, 3, 1],
  [10, 32, false, 'high', 4, 8, 3, 1],
  [16, 64, true, 'high', 2, 14, 7, 2],
  [24, 128, false, 'high', 4, 22, 5, 1],
])(
  '%i cores, %i GiB, battery %s',
  (cores, gib, onBattery, tier, exportLanes, busyCores, threads, encoders) => {
    expect(resourceBudget({ cores, memBytes: gib * GIB, onBattery })).toEqual({
      tier,
      exportLanes,
      busyCores,
      analysisThreads: threads,
      swEncodersPerEngine: encoders,
    });
  },
);

it('keeps what the user set, and sets nothing for the fastest mode', () => {
  const facts = { cores: 8, memBytes: 16 * GIB, onBattery: false };
  expect(resourceEnvFor(facts, { OMP_NUM_THREADS: '9', LUMVEX_THREADS: '5' })).toMatchObject({
    LUMVEX_THREADS: '5',
    OMP_NUM_THREADS: '9',
    MKL_NUM_THREADS: '5',
  });
  expect(resourceEnvFor(facts, { LUMVEX_PERF_MODE: 'max' })).toEqual({});
});
