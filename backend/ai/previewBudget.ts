import type { Store } from '../data/openStore.ts';

type BudgetScope = 'day' | 'month';

interface BudgetRefusal {
  scope: BudgetScope;
  resetsAt: string;
}

/** One preview's share of the budget. It counts until it is given back. */
interface BudgetShare {
  /** The preview was answered: its share is spent. */
  spend(): void;
  /** The preview failed or was cancelled: its share returns to the budget. */
  giveBack(): void;
}

const HOUR_SEC = 3600;
/** Seconds of free preview transcription for each account. */
const SECONDS: Readonly<Record<'free' | 'plan', Record<BudgetScope, number>>> = {
  free: { day: 6 * HOUR_SEC, month: 60 * HOUR_SEC },
  plan: { day: 24 * HOUR_SEC, month: 300 * HOUR_SEC },
};
/** However short a preview is, it starts a recogniser. */
const LEAST_SEC = 5;

/** Days and months begin at midnight UTC. */
function periodOf(scope: BudgetScope, now: number): { from: number; to: number } {
  const date = new Date(now);
  const [year, month, day] = [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()];
  return scope === 'day'
    ? { from: Date.UTC(year, month, day), to: Date.UTC(year, month, day + 1) }
    : { from: Date.UTC(year, month, 1), to: Date.UTC(year, month + 1, 1) };
}

/** Counts each account's transcribed seconds. Running previews count too, but are stored only once they finish. */
export function createPreviewBudget(store: Store) {
  const spent = store
    .prepare<[string, number], number>(
      'SELECT coalesce(sum(seconds), 0) FROM preview_use WHERE account = ? AND at >= ?',
    )
    .pluck();
  const put = store.prepare<[string, number, number]>(
    'INSERT INTO preview_use (account, at, seconds) VALUES (?, ?, ?)',
  );
  const tidy = store.prepare<[number]>('DELETE FROM preview_use WHERE at < ?');
  const underWay = new Map<string, number>();

  return {
    take(account: string, asked: number, plan: 'free' | 'plan', now: number): BudgetShare | BudgetRefusal {
      const seconds = Math.max(LEAST_SEC, asked);
      const running = underWay.get(account) ?? 0;
      // The month is checked first: with the monthly budget spent, waiting for the next day wouldn't help.
      for (const scope of ['month', 'day'] as const) {
        const { from, to } = periodOf(scope, now);
        if ((spent.get(account, from) ?? 0) + running + seconds > SECONDS[plan][scope])
          return { scope, resetsAt: new Date(to).toISOString() };
      }
      underWay.set(account, running + seconds);
      let isOpen = true;
      const close = (): boolean => {
        if (!isOpen) return false;
        isOpen = false;
        const left = (underWay.get(account) ?? 0) - seconds;
        if (left > 0) underWay.set(account, left);
        else underWay.delete(account);
        return true;
      };
      return {
        spend() {
          if (!close()) return;
          tidy.run(periodOf('month', now).from);
          put.run(account, now, seconds);
        },
        giveBack: () => void close(),
      };
    },
  };
}
