import { randomBytes } from 'node:crypto';
import type { Store } from '../data/openStore.ts';

const LIFETIME_MS = 3600 * 1000;

interface Ticket<T> {
  id: string;
  account: string;
  details: T;
}

export type Tickets = ReturnType<typeof createTickets>;

/**
 * The app opens pages in the system's browser, where nobody is signed in. The address carries a ticket that lets
 * whoever opens it do one thing for one account.
 */
export function createTickets(store: Store) {
  const insert = store.prepare(
    'INSERT INTO ticket (id, account, purpose, details, expires_at) VALUES (?, ?, ?, ?, ?)',
  );
  const find = store.prepare<[string, string, number], { account: string; details: string }>(
    'SELECT account, details FROM ticket WHERE id = ? AND purpose = ? AND expires_at > ?',
  );
  const clear = store.prepare('DELETE FROM ticket WHERE expires_at <= ?');
  return {
    issue(account: string, purpose: string, details: unknown, at: number): string {
      clear.run(at);
      const id = randomBytes(24).toString('base64url');
      insert.run(id, account, purpose, JSON.stringify(details), at + LIFETIME_MS);
      return id;
    },
    read<T>(id: string, purpose: string, at: number): Ticket<T> | null {
      const row = find.get(id, purpose, at);
      return row ? { id, account: row.account, details: JSON.parse(row.details) as T } : null;
    },
  };
}
