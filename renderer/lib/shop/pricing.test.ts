/*
 * Checks which price and currency a shop shows, and how the price list is read from a bare or a
 * nested body.
 */
import { expect, it } from 'vitest';
import { readPricingBody, showPrice } from './pricing.ts';

// VAT applies to pounds only: 999 × 1.2 rounds to 1199, shown as £11.99. Without a named currency
// the 999 stays as it is.
it.each<[string | undefined, object, string | null]>([
  ['usd', { gbp: 999, usd: 1500 }, '$15 usd'],
  ['usd', { usd: 5 }, '$0.05 usd'],
  ['usd', { gbp: 999 }, '£11.99 gbp with VAT'],
  ['gbp', { gbp: 1000, usd: 1500 }, '£12 gbp with VAT'],
  [undefined, { gbp: 999 }, '£9.99 gbp'],
  ['gbp', { gbp: '999', usd: 1500 }, null],
])('a shop in %s shows %j as %s', (named, amounts, expected) => {
  const { currency, legacy } = readPricingBody({ currency: named });
  const price = showPrice(currency, amounts, legacy);
  expect(price && `${price.text} ${price.currency}${price.vat ? ' with VAT' : ''}`).toBe(expected);
});

it('reads both shapes of the price list, and keeps a pack’s place', () => {
  const lists = { plans: 'none', packs: [null, { tokens: 200 }], clips: { perMinute: 5 } };
  expect(readPricingBody(lists)).toMatchObject({ plans: [], packs: [{}, { tokens: 200 }], podcast: null });
  // An hour at 5 plus ten minutes at 3: 300 + 30.
  expect(readPricingBody({ currency: 'gbp', pricing: { ...lists, edit: { perMinute: 3 } } }).podcast).toBe(
    330,
  );
});
