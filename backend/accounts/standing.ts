import type { Ledger } from '../jobs/ledger.ts';
import type { Reservations } from '../jobs/reservations.ts';
import type { HeldPlan, Plans } from '../shop/plans.ts';
import type { Person } from './identity.ts';

/** Enough to search the longest recording, and to export some of its clips. */
export const WELCOME_TOKENS = 1_000;

export interface Standing {
  balance: number;
  plan: HeldPlan | null;
}

/**
 * An account's current balance and plan. Whatever became due since the last call is booked here under a unique reference,
 * so no timer has to run, and a process that dies half-way books the rest on the next call.
 */
export function standingOf(
  person: Pick<Person, 'id' | 'verified'>,
  { ledger, reservations, plans }: { ledger: Ledger; reservations: Reservations; plans: Plans },
  at: number,
): Standing {
  const { id: account } = person;
  if (person.verified)
    ledger.book({ account, tokens: WELCOME_TOKENS, reason: 'welcome', reference: account, at });
  plans.renew(account, at);
  reservations.releaseStale(account, at);
  return { balance: ledger.balance(account), plan: plans.of(account) };
}
