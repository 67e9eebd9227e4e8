/*
 * Drives the reading of the balance on a fake clock that starts at 0, with a callback in place of
 * the window's events and a refresh that only notes the second at which it was called.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { awaitedBalance, purchaseOpened } from '../../lib/account/purchase.ts';
import { refreshBalanceOnReturn } from './balanceOnReturn.ts';
import { useAuth, writeProfileNow } from './useAuth.ts';

let reads: number[];
let comeBack: () => void;
let uninstall: () => void;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  reads = [];
  writeProfileNow({ user: { id: '1', email: 'ada@x', name: 'Ada' }, balance: 5 });
  useAuth.setState({
    async refresh() {
      reads.push(Date.now() / 1000);
      return 'ok';
    },
  });
  uninstall = refreshBalanceOnReturn((callback) => {
    comeBack = callback;
    return () => {};
  });
});

afterEach(() => {
  uninstall();
  vi.useRealTimers();
});

it('reads once for a return, and not again within ten seconds', async () => {
  comeBack();
  comeBack();
  await vi.advanceTimersByTimeAsync(9_999);
  comeBack();
  await vi.advanceTimersByTimeAsync(1);
  comeBack();
  expect(reads).toEqual([0, 10]);
});

it('goes on reading after a payment until the balance has risen, or gives up', async () => {
  purchaseOpened(5);
  comeBack();
  await vi.advanceTimersByTimeAsync(200_000);
  // The gaps of 3, 8, 20 and 45 seconds add up to reads at 3, 11, 31 and 76; then the purchase is
  // forgotten.
  expect(reads).toEqual([0, 3, 11, 31, 76]);
  expect(awaitedBalance()).toBeNull();
  purchaseOpened(5);
  comeBack();
  await vi.advanceTimersByTimeAsync(3_000);
  // The timer for 211 is already set when the balance rises at 203, so that read still happens,
  // and the check after it ends the series.
  writeProfileNow({ balance: 9 });
  await vi.advanceTimersByTimeAsync(200_000);
  expect(reads.slice(5)).toEqual([200, 203, 211]);
});

it('never reads for the demo account', () => {
  writeProfileNow({ user: { id: 'demo', email: 'demo@tessary.invalid', name: 'Demo' } });
  comeBack();
  expect(reads).toEqual([]);
});
