import type { Store } from '../data/openStore.ts';

export interface Booking {
  account: string;
  /** Above 0: credited; below: taken. */
  tokens: number;
  reason: 'welcome' | 'reserved' | 'refunded' | 'pack' | 'plan';
  reference: string;
  at: number;
}

export type Ledger = ReturnType<typeof createLedger>;

/** Every token an account ever had or spent. A balance is only ever what the bookings say. */
export function createLedger(store: Store) {
  const BALANCE = 'SELECT balance FROM booking WHERE account = @account ORDER BY id DESC LIMIT 1';
  const balance = store.prepare<[{ account: string }], number>(BALANCE).pluck();
  const add = store.prepare<[Booking]>(`
    INSERT INTO booking (account, tokens, balance, reason, reference, at)
    VALUES (@account, @tokens, COALESCE((${BALANCE}), 0) + @tokens, @reason, @reference, @at)
    ON CONFLICT (reason, reference) DO NOTHING`);
  const newest = store.prepare<[{ account: string; count: number }], Booking>(
    'SELECT * FROM booking WHERE account = @account ORDER BY id DESC LIMIT @count',
  );
  const find = store.prepare('SELECT 1 FROM booking WHERE reason = ? AND reference = ?');
  return {
    balance: (account: string): number => balance.get({ account }) ?? 0,
    /** False when the same thing was booked before; fails when the account holds too little. */
    book: (booking: Booking): boolean => add.run(booking).changes === 1,
    has: (reason: Booking['reason'], reference: string): boolean => !!find.get(reason, reference),
    newest: (account: string, count: number): Booking[] => newest.all({ account, count }),
  };
}
