import { afterEach, expect, it, vi } from 'vitest';
import { nextToStart } from './batch.ts';
import { createQuoter } from './createQuoter.ts';
import { failedExportsAdvice } from './handBackNotices.ts';
import { type ActionRequest, primaryAction } from './primaryAction.ts';
import type { QuotedClip, Quotes } from './quotes.ts';

const estimate = vi.hoisted(() => vi.fn());
vi.mock('../api/api.ts', () => ({ api: { estimate } }));
afterEach(() => vi.useRealTimers());

const offer = (cost: number | null) => ({ label: 'Export', cost });

it.each<[Partial<ActionRequest>, string]>([
  [{ working: 'Exporting 1/4', costFailed: true, offer: offer(3) }, 'working Exporting 1/4 null'],
  [{ working: '', blocked: 'Select a clip', offer: offer(3) }, 'blocked Select a clip null'],
  [{ costFailed: true, offer: offer(3) }, 'retry Estimate failed null'],
  [{}, 'blocked — null'],
  [{ offer: offer(null) }, 'estimating Working out cost… null'],
  [{ offer: offer(5) }, 'go Export 5'],
  [{ offer: offer(6) }, 'buy Need 1 more token 6'],
  [{ offer: offer(9) }, 'buy Need 4 more tokens 9'],
  [{ offer: offer(0), balance: 0 }, 'go Export 0'],
])('the main button with 5 tokens and %j', (request, expected) => {
  const { kind, label, cost } = primaryAction({ balance: 5, ...request });
  expect(`${kind} ${label} ${cost}`).toBe(expected);
});

it('asks once for each distinct price, drops a late answer, and asks again after a failure', async () => {
  vi.useFakeTimers();
  let clips: QuotedClip[] = [{ id: 'a', durationSec: 10 }];
  const written: Quotes[] = [];
  const quoter = createQuoter(
    () => clips,
    (quotes) => written.push(quotes),
  );
  estimate.mockImplementation(async ({ durationSec }) => ({ totalTokens: durationSec }));
  estimate.mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 1000, { totalTokens: 999 })));
  void quoter.refresh();

  clips = [12.5, 12.4, 12.49].map((durationSec, i) => ({ id: 'abc'[i]!, durationSec }));
  estimate.mockRejectedValueOnce(new Error('down'));
  await quoter.refresh();
  expect(estimate).toHaveBeenCalledTimes(3);
  await vi.runAllTimersAsync();
  expect(written).toEqual([
    { b: 12, c: 12 },
    { a: 13, b: 12, c: 12 },
  ]);

  const again = quoter.refresh();
  clips = [...clips, { id: 'back', durationSec: 7 }];
  await again;
  expect(written).toHaveLength(2);
});

it('fills the free lanes in list order', () => {
  const items = (['done', 'running', 'queued', 'queued'] as const).map((status, i) => ({
    id: `${i}`,
    status,
  }));
  expect([0, 1, 2, 9].map((lanes) => nextToStart(items, lanes))).toEqual([[], [], ['2'], ['2', '3']]);
});

it.each([
  [[{}], '1 clip did not export.'],
  [[{ refunded: 1 }], '1 clip did not export. 1 token was handed back.'],
  [[{ refunded: 2 }, {}, { refunded: 3 }], '3 clips did not export. 5 tokens were handed back.'],
])('sums up the failures %j', (failed, expected) => expect(failedExportsAdvice(failed)).toBe(expected));
