/*
 * Checks the chosen label and tick steps from a close zoom to a far one, then one run of ticks and
 * the label format.
 */
import { expect, it } from 'vitest';
import { formatRulerLabel, rulerConfig, rulerTicks } from './rulerTicks.ts';

it.each([
  [500, 1, 0.25],
  [60, 2, 0.5],
  [40, 3, 0.5],
  [13, 10, 2],
  [9.5, 15, 3],
  [1.5, 120, 15],
  [0.15, 900, 300],
  [0.04, 3600, 600],
])('%d px a second: a label every %d s, a tick every %d s', (pxPerSec, labelSec, tickSec) => {
  expect(rulerConfig(pxPerSec)).toEqual({ labelSec, tickSec });
});

it('stops at the end and begins with a tick that the view just misses', () => {
  // At 60 px/s ticks are 0.5 s apart, so numbers 20 to 22 remain: the length of 11 overrules the
  // window's 99.
  const ticks = rulerTicks({ from: 9.99995, to: 99 }, 60, 11);
  expect(ticks).toEqual([
    { t: 10, label: '0:10' },
    { t: 10.5, label: null },
    { t: 11, label: null },
  ]);
  expect(rulerTicks({ from: 0, to: 10 }, 0, 10)).toEqual([]);
  expect([3725, 75, -3, Number.NaN].map(formatRulerLabel)).toEqual(['1:02:05', '1:15', '0:00', '0:00']);
});
