/*
 * Tests plans and reservations on an in-memory store, with every time passed in, so nothing
 * depends on the clock. `open` joins ledger, plans and reservations, and its `standing` asks for
 * ada's balance and plan on a given date. The tests don't call `renew` themselves: they expect
 * that asking for the standing books the months that are due.
 */
import { expect, test } from 'vitest';
import { standingOf, WELCOME_TOKENS } from '../accounts/standing.ts';
import { openStore } from '../data/openStore.ts';
import { createLedger } from '../jobs/ledger.ts';
import { createReservations } from '../jobs/reservations.ts';
import { createPlans, monthsAfter } from './plans.ts';
import { PLANS } from './prices.ts';

/**
 * Noon for every date, so a month or a day that ends on a date has ended exactly then.
 */
const at = (date: string) => Date.parse(`${date}T12:00:00Z`);
const ada = { id: 'ada', verified: true };
const plan = PLANS[0]!;

function open() {
  const store = openStore(':memory:');
  const ledger = createLedger(store);
  const plans = createPlans(store, ledger);
  const reservations = createReservations(store, ledger);
  const standing = (date: string) => standingOf(ada, { ledger, reservations, plans }, at(date));
  return { plans, reservations, standing };
}

// The second case shows that months count from the start: 31 January leads to 31 March, not to the
// 28th that February was cut to. The third ends in a leap year.
test.each([
  ['2026-01-31', 1, '2026-02-28'],
  ['2026-01-31', 2, '2026-03-31'],
  ['2027-11-30', 3, '2028-02-29'],
])('%s and %i months is %s', (from, months, to) => {
  expect(monthsAfter(at(from), months)).toBe(at(to));
});

test('a plan brings its tokens each month that begins, until it is cancelled and its month is over', () => {
  const { plans, standing } = open();
  // The second press has the same reference, so it finds "order:1" booked and adds nothing.
  for (let press = 0; press < 2; press++) plans.take('ada', plan, 'order', at('2026-01-31'));
  const after = (months: number) => WELCOME_TOKENS + months * plan.tokensPerMonth;
  // The second month begins on 28 February, a day later.
  expect(standing('2026-02-27').balance).toBe(after(1));
  // Months began on 31 January, 28 February and 31 March; the last two are booked together here.
  expect(standing('2026-04-01').balance).toBe(after(3));
  plans.setStatus('ada', 'canceled');
  // The fourth month would begin on 30 April, so the cancelled plan is still held the day before.
  expect(standing('2026-04-29').plan?.status).toBe('canceled');
  expect(standing('2026-08-01')).toEqual({ balance: after(3), plan: null });
});

test('a switch of plans loses none of the months that had begun', () => {
  const { plans, standing } = open();
  plans.take('ada', plan, 'order', at('2026-01-31'));
  // Nobody asked for the month of 28 February before this switch, so `take` has to book it first:
  // 2 × 500 + 1500 tokens on top of the welcome.
  plans.take('ada', PLANS[1]!, 'switch', at('2026-03-01'));
  const { balance } = standing('2026-03-01');
  expect(balance).toBe(WELCOME_TOKENS + 2 * plan.tokensPerMonth + PLANS[1]!.tokensPerMonth);
});

test('tokens of a job that never ended come back after a day', () => {
  const { reservations, standing } = open();
  const { balance } = standing('2026-01-01');
  const job = { mode: 'clips', durationSec: 600 } as const;
  const id = reservations.start('ada', 'token', job, at('2026-01-01'))!;
  expect(standing('2026-01-01').balance).toBeLessThan(balance);
  expect(standing('2026-01-02').balance).toBe(balance);
  // Settling after the day is over charges nothing: the job stays refunded.
  expect(reservations.end(id, { state: 'settled' }, at('2026-01-02')).state).toBe('refunded');
});
