import { fieldsOf, isRec } from '../../../shared/general/typeGuards.ts';
import type { Currency } from '../api/api.ts';

const UK_VAT_RATE = 0.2;

export interface ShownPrice {
  text: string;
  /** The one shown, and so the one that the checkout is asked for. */
  currency: Currency;
  vat: boolean;
}

export interface Plan {
  id: string;
  label: string;
  tokensPerMonth: number;
  priceMonthlyPence?: unknown;
  priceMonthlyCents?: unknown;
}

interface Pack {
  tokens: number;
  pricePence?: unknown;
  priceCents?: unknown;
}

export interface ShopPricing {
  /** From a backend that names no currency; its prices are shown without VAT. */
  legacy: boolean;
  currency: Currency;
  plans: readonly Plan[];
  /** A pack is bought by its place in this list. */
  packs: readonly Pack[];
  /** Tokens for clipping a podcast of one hour. */
  podcast: number | null;
}

const num = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null;
/** An entry that is no record keeps its place, and has no price. */
const entriesOf = <T>(list: unknown): T[] => (Array.isArray(list) ? (list.map(fieldsOf) as T[]) : []);

/** An hour of finding clips, and ten minutes of exports. */
function podcastTokens(pricing: Record<string, unknown>): number | null {
  const clips = num(fieldsOf(pricing.clips).perMinute);
  const edit = num(fieldsOf(pricing.edit).perMinute);
  return clips === null || edit === null ? null : Math.round(60 * clips + 10 * edit);
}

export function readPricingBody(answer?: unknown): ShopPricing {
  const body = fieldsOf(answer);
  const pricing = isRec(body.pricing) ? body.pricing : body;
  return {
    legacy: body.currency !== 'gbp' && body.currency !== 'usd',
    currency: body.currency === 'usd' ? 'usd' : 'gbp',
    plans: entriesOf(pricing.plans),
    packs: entriesOf(pricing.packs),
    podcast: podcastTokens(pricing),
  };
}

function formatMoney(minorUnits: number, currency: Currency, withVat = false): string {
  const amount = currency === 'gbp' && withVat ? Math.round(minorUnits * (1 + UK_VAT_RATE)) : minorUnits;
  return `${currency === 'gbp' ? '£' : '$'}${(amount / 100).toFixed(amount % 100 === 0 ? 0 : 2)}`;
}

/** Dollars where they are displayed and known, else pounds; null for an entry without a price. */
export function showPrice(
  display: Currency,
  amounts: { gbp?: unknown; usd?: unknown },
  legacy = false,
): ShownPrice | null {
  const [gbp, usd] = [num(amounts.gbp), num(amounts.usd)];
  if (display === 'usd' && usd !== null)
    return { text: formatMoney(usd, 'usd'), currency: 'usd', vat: false };
  return gbp === null ? null : { text: formatMoney(gbp, 'gbp', !legacy), currency: 'gbp', vat: !legacy };
}
