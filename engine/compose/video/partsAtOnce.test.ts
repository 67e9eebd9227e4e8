import { expect, test } from 'vitest';
import { OUTPUT_SIZES } from '../encoding.ts';
import { partsAtOnce } from './partsAtOnce.ts';

const GIB = 2 ** 30;

test.each([
  ['alone on the machine', 3, '1080p', 7.8, 16, 8],
  ['beside a little other work', 3, '1080p', 5.4, 16, 8],
  ['beside an export on half of the cores', 3, '1080p', 3.8, 16, 4],
  ['beside other work', 3, '1080p', 0.4, 16, 3],
  ['with little memory', 6, '1080p', 6, 4, 3],
  ['in 4K', 6, '4k', 8, 16, 3],
  ['with next to none', 4, '4k', 4, 2, 1],
] as const)('%s', (_, threads, resolution, idle, gib, parts) => {
  const budget = { threads, encoders: 1 };
  expect(partsAtOnce(budget, OUTPUT_SIZES[resolution], { idle, cores: 8, memory: gib * GIB })).toBe(parts);
});
