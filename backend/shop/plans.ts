import type { Store } from '../data/openStore.ts';
import type { Ledger } from '../jobs/ledger.ts';
import { PLANS, type Plan } from './prices.ts';

export interface HeldPlan {
  account: string;
  plan: string;
  status: 'active' | 'canceled';
  reference: string;
  /** Months whose tokens have been booked. */
  months: number;
  started_at: number;
}

export type Plans = ReturnType<typeof createPlans>;

/** The same day of a later month, or that month's last day when it is shorter. */
export function monthsAfter(time: number, months: number): number {
  const date = new Date(time);
  const day = date.getUTCDate();
  date.setUTCDate(1);
  date.setUTCMonth(date.getUTCMonth() + months);
  const lastDay = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1, 0)).getUTCDate();
  date.setUTCDate(Math.min(day, lastDay));
  return date.getTime();
}

/** Plans that bring their tokens each month. */
export function createPlans(store: Store, ledger: Ledger) {
  const find = store.prepare<[string], HeldPlan>('SELECT * FROM plan WHERE account = ?');
  const put = store.prepare<[HeldPlan]>(`
    INSERT OR REPLACE INTO plan (account, plan, status, reference, months, started_at)
    VALUES (@account, @plan, @status, @reference, @months, @started_at)`);
  const drop = store.prepare('DELETE FROM plan WHERE account = ?');
  const setStatus = store.prepare('UPDATE plan SET status = ? WHERE account = ?');

  const bookMonth = (held: HeldPlan, at: number) => {
    const tokens = PLANS.find(({ id }) => id === held.plan)?.tokensPerMonth ?? 0;
    const reference = `${held.reference}:${held.months}`;
    return ledger.book({ account: held.account, tokens, reason: 'plan', reference, at });
  };

  const renew = store.transaction((account: string, at: number) => {
    let held = find.get(account);
    while (held && monthsAfter(held.started_at, held.months) <= at) {
      if (held.status === 'canceled') {
        drop.run(account);
        return;
      }
      held = { ...held, months: held.months + 1 };
      bookMonth(held, at);
      put.run(held);
    }
  });

  const take = store.transaction((account: string, plan: Plan, reference: string, at: number) => {
    // Months of the plan before that nobody has asked for yet would go with it.
    renew(account, at);
    const held: HeldPlan = { account, plan: plan.id, status: 'active', reference, months: 1, started_at: at };
    if (!bookMonth(held, at)) return false;
    put.run(held);
    return true;
  });

  return {
    of: (account: string): HeldPlan | null => find.get(account) ?? null,
    /** Starts a plan and books its first month; false when this order was taken before. */
    take: (account: string, plan: Plan, reference: string, at: number): boolean =>
      take.immediate(account, plan, reference, at),
    /** Books every month that has begun since, and ends a cancelled plan with its month. */
    renew: (account: string, at: number): void => renew.immediate(account, at),
    setStatus: (account: string, status: HeldPlan['status']): void => {
      setStatus.run(status, account);
    },
  };
}
