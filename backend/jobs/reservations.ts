import { createHash, randomUUID } from 'node:crypto';
import type { JobDescription } from '../../shared/job/jobDescription.ts';
import type { SettleAnswer } from '../../shared/job/settle.ts';
import type { Store } from '../data/openStore.ts';
import type { Ledger } from './ledger.ts';
import { priceOf } from './priceOf.ts';

/** A job nobody ended by then is dead: its tokens go back. */
const LONGEST_RUN_MS = 24 * 3600 * 1000;

interface JobRow {
  id: string;
  account: string;
  starter: string;
  tokens: number;
  state: 'active' | 'settled' | 'refunded';
}

export type JobEnding = { state: 'settled' } | { state: 'refunded'; stage: string };

export type Reservations = ReturnType<typeof createReservations>;

const hash = (credential: string) => createHash('sha256').update(credential).digest('hex');

/** Tokens set aside when a job starts, then kept or handed back once. */
export function createReservations(store: Store, ledger: Ledger) {
  const insert = store.prepare(`
    INSERT INTO job (id, account, starter, mode, tokens, state, started_at)
    VALUES (@id, @account, @starter, @mode, @tokens, 'active', @at)`);
  const find = store.prepare<[string], JobRow>('SELECT * FROM job WHERE id = ?');
  const finish = store.prepare('UPDATE job SET state = @state, stage = @stage WHERE id = @id');
  const stale = store
    .prepare<[string, number], string>(
      "SELECT id FROM job WHERE account = ? AND state = 'active' AND started_at <= ?",
    )
    .pluck();

  const start = store.transaction(
    (account: string, credential: string, job: JobDescription, at: number, ownId?: string) => {
      const tokens = priceOf(job);
      if (ledger.balance(account) < tokens) return null;
      const id = ownId && !find.get(ownId) ? ownId : randomUUID();
      insert.run({ id, account, starter: hash(credential), mode: job.mode, tokens, at });
      ledger.book({ account, tokens: -tokens, reason: 'reserved', reference: id, at });
      return id;
    },
  );

  const end = store.transaction((id: string, ending: JobEnding, at: number): SettleAnswer => {
    const job = find.get(id);
    if (!job) throw new Error(`There is no job ${id}.`);
    if (job.state !== 'active')
      return { state: job.state, refunded: job.state === 'refunded' ? job.tokens : 0 };
    const stage = ending.state === 'refunded' ? ending.stage : null;
    finish.run({ id, state: ending.state, stage });
    if (ending.state === 'settled') return { state: 'settled', refunded: 0 };
    ledger.book({ account: job.account, tokens: job.tokens, reason: 'refunded', reference: id, at });
    return { state: 'refunded', refunded: job.tokens };
  });

  return {
    /** The new job's id, which is `ownId` when that is free; null when the account holds too little. */
    start: (
      account: string,
      credential: string,
      job: JobDescription,
      at: number,
      ownId?: string,
    ): string | null => start.immediate(account, credential, job, at, ownId),

    /** The first ending stands; every later one gets its answer. */
    end: (id: string, ending: JobEnding, at: number): SettleAnswer => end.immediate(id, ending, at),

    /**
     * Whether this account or credential may end the job. The credential that started it may even when its session
     * is over: somebody who signs out during an export would otherwise neither pay for it nor get the tokens back.
     */
    mayEnd(id: string, account: string | null, credential: string): boolean {
      const job = find.get(id);
      return !!job && (job.account === account || job.starter === hash(credential));
    },

    /** Hands back what was set aside for jobs that never ended. */
    releaseStale(account: string, at: number): void {
      for (const id of stale.all(account, at - LONGEST_RUN_MS))
        end.immediate(id, { state: 'refunded', stage: 'expired' }, at);
    },
  };
}
