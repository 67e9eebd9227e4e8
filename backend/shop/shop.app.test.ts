/*
 * Tests the shop over HTTP against one running backend: `ask` speaks to the API as a person, while
 * `send` and plain `fetch` open the pages with nothing but the ticket in the address. Every test
 * asks for its own person, and bookings are measured against the balance read at its start.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBackend, type TestBackend } from '../../tests/drivers/backend.ts';
import { PACKS, PLANS } from './prices.ts';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startBackend();
});
afterAll(() => backend.remove());

/** Sends a page's form the way a browser without any session does. */
const send = (url: string, fields: Record<string, string> = {}) =>
  fetch(url, { method: 'POST', headers: { origin: backend.origin }, body: new URLSearchParams(fields) });

test('a checkout page books its tokens once, however often it is sent', async () => {
  const { ask } = await backend.person();
  const { balance } = (await ask('/api/me')).body;
  const { url } = (await ask('/api/stripe/checkout', { packIndex: 1, currency: 'usd', interval: 'month' }))
    .body;
  expect(await (await fetch(url)).text()).toContain('No money moves');
  // Opening the checkout is a GET, which books nothing.
  expect((await ask('/api/me')).body.balance).toBe(balance);
  // Both are under way at once with the same ticket, so the pack's 1000 tokens may arrive only
  // once.
  await Promise.all([send(url), send(url)]);
  expect((await ask('/api/me')).body.balance).toBe(balance + PACKS[1]!.tokens);
});

test('a plan is taken, shown in the profile, switched and cancelled', async () => {
  const { ask } = await backend.person();
  const [starter, creator] = PLANS;
  const { balance } = (await ask('/api/me')).body;
  await send((await ask('/api/stripe/checkout', { plan: starter!.id })).body.url);
  expect((await ask('/api/me')).body).toMatchObject({
    balance: balance + starter!.tokensPerMonth,
    plan: starter!.id,
    subscriptionStatus: 'active',
  });
  const portal = (await ask('/api/stripe/portal', undefined, 'POST')).body.url;
  // `fetch` follows the redirect, so the final address is the checkout with its new ticket. The
  // plan changes only when that page is sent too.
  const { url: checkout } = await send(portal, { plan: creator!.id });
  await send(checkout);
  expect((await ask('/api/me')).body.plan).toBe(creator!.id);
  // The portal's ticket serves a second time: reading it doesn't use it up.
  await send(portal, { action: 'cancel' });
  // A cancelled plan still shows until its month is over.
  expect((await ask('/api/me')).body).toMatchObject({ plan: creator!.id, subscriptionStatus: 'canceled' });
});

test('nothing else is for sale', async () => {
  const { ask } = await backend.person();
  // An index beyond either end, an unknown plan, no choice at all, and a real pack in a currency
  // the shop doesn't take.
  for (const order of [
    { packIndex: 99 },
    { packIndex: -1 },
    { plan: 'none' },
    {},
    { packIndex: 0, currency: 'eur' },
  ])
    expect((await ask('/api/stripe/checkout', order)).status).toBe(400);
});
