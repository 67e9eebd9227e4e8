import { type Currency, type Interval, PACKS, type Pack, PLANS, type Plan } from './prices.ts';

/** What a checkout page sells. */
export type Order = { currency: Currency } & (
  | { kind: 'pack'; pack: Pack }
  | { kind: 'plan'; plan: Plan; interval: Interval }
);

/** The order of a request's body or form (where every value is text), or null when there is no such thing to buy. */
export function parseOrder(body: Record<string, unknown>): Order | null {
  const currency = body.currency ?? 'gbp';
  const interval = body.interval ?? 'month';
  if (currency !== 'gbp' && currency !== 'usd') return null;
  if (interval !== 'month' && interval !== 'year') return null;
  if (body.plan !== undefined) {
    const plan = PLANS.find(({ id }) => id === body.plan);
    return plan ? { kind: 'plan', plan, interval, currency } : null;
  }
  const pack = PACKS.find((_, index) => body.packIndex === index || body.packIndex === String(index));
  return pack ? { kind: 'pack', pack, currency } : null;
}
