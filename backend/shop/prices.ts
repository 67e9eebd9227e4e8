/*
 * Lists what the shop sells and writes its prices as text. Orders are looked up in PLANS by id and
 * in PACKS by position, so a request names an entry and never an amount. `pricingAnswer` is built
 * once from the same lists when the module loads, which keeps the app's prices in step with those
 * on the pages.
 */
import { perMinute } from '../jobs/priceOf.ts';

export type Currency = 'gbp' | 'usd';
export type Interval = 'month' | 'year';

/** Amounts in pence (before VAT) and cents. */
interface Price {
  pence: number;
  cents: number;
}

export interface Plan {
  /**
   * Held plans are stored under this id. If it changes while somebody holds the plan, their next
   * months find no entry and count as 0 tokens.
   */
  id: string;
  label: string;
  tokensPerMonth: number;
  month: Price;
  year: Price;
}

export interface Pack extends Price {
  tokens: number;
}

export const CURRENCY: Currency = 'gbp';

export const PLANS: readonly Plan[] = [
  {
    id: 'starter',
    label: 'Starter',
    tokensPerMonth: 500,
    month: { pence: 1000, cents: 1500 },
    year: { pence: 10000, cents: 15000 },
  },
  {
    id: 'creator',
    label: 'Creator',
    tokensPerMonth: 1500,
    month: { pence: 2500, cents: 3700 },
    year: { pence: 25000, cents: 37000 },
  },
  {
    id: 'studio',
    label: 'Studio',
    tokensPerMonth: 5000,
    month: { pence: 7000, cents: 9900 },
    year: { pence: 70000, cents: 99000 },
  },
];

/**
 * The position is what an order names as `packIndex`, so a new order of the entries changes what
 * an index buys.
 */
export const PACKS: readonly Pack[] = [
  { tokens: 200, pence: 500, cents: 700 },
  { tokens: 1000, pence: 2000, cents: 2900 },
  { tokens: 3000, pence: 5000, cents: 7200 },
];

/** GET /api/config/pricing, in the names the app reads. */
export const pricingAnswer = {
  currency: CURRENCY,
  pricing: {
    plans: PLANS.map(({ id, label, tokensPerMonth, month, year }) => ({
      id,
      label,
      tokensPerMonth,
      priceMonthlyPence: month.pence,
      priceMonthlyCents: month.cents,
      priceYearlyPence: year.pence,
      priceYearlyCents: year.cents,
    })),
    packs: PACKS.map(({ tokens, pence, cents }) => ({ tokens, pricePence: pence, priceCents: cents })),
    clips: { perMinute: perMinute('clips') },
    edit: { perMinute: perMinute('edit') },
    multicam: { perMinute: perMinute('multicam') },
    street: { perMinute: perMinute('street') },
  },
};

const UK_VAT = 1.2;

/** What is paid, as text: "£12 inc. VAT", "$15". */
export function priceText(price: Price, currency: Currency): string {
  // Rounded to whole pence, since the factor can leave a fraction: 1000 pence become 1200. Cents
  // are taken as they are.
  const minor = currency === 'gbp' ? Math.round(price.pence * UK_VAT) : price.cents;
  // Whole amounts lose their decimals: 1200 gives "12", 1250 would give "12.50".
  const amount = (minor / 100).toFixed(minor % 100 === 0 ? 0 : 2);
  return currency === 'gbp' ? `£${amount} inc. VAT` : `$${amount}`;
}
