import type { Ledger } from '../jobs/ledger.ts';
import type { Reservations } from '../jobs/reservations.ts';
import type { HeldPlan, Plans } from '../shop/plans.ts';
import type { Person } from './identity.ts';

export const WELCOME_TOKENS = 300;

export interface Standing {
  balance: number;
  plan: HeldPlan | null;
}

/**
 * What a person holds now. Whatever fell due since the last look is booked here, each thing under a name of its own:
 * so nothing needs a clock that keeps running, and a process that dies half-way books the rest next time.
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
