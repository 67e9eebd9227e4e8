import { Hono } from 'hono';
import { html } from 'hono/html';
import { perMinute } from '../jobs/priceOf.ts';
import { formOf, type Markup, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import { parseOrder } from './order.ts';
import { CURRENCY, PACKS, PLANS, priceText } from './prices.ts';

const SIGN_IN = `/auth/sign-in?${new URLSearchParams({ next: '/pricing' })}`;

/** "£12 inc. VAT" with its unit set small. */
const amount = (price: string, unit = ''): Markup => {
  const [sum, ...rest] = price.split(' ');
  return html`<p class="amount">${sum} <small>${[rest.join(' '), unit].filter(Boolean).join(' ')}</small></p>`;
};

/** Plans, packs and what work costs; buying starts here too for whoever is signed in in the browser. */
export function pricingPage(service: Service) {
  const { origin, identify, tickets, plans } = service;
  const app = new Hono();

  app.get('/pricing', async (c) => {
    const { person } = await identify(c.req.raw.headers);
    const held = person && plans.of(person.id);
    const order = (label: string, fields: Record<string, string>, quiet = false) =>
      person
        ? html`<button class="${quiet ? 'quiet' : ''}" name="order" value="${new URLSearchParams(fields)}">${label}</button>`
        : html`<a class="button ${quiet ? 'quiet' : ''}" href="${SIGN_IN}">${label}</a>`;
    return showPage(c, {
      title: 'Pricing',
      width: 'wide',
      body: html`<h1>Tokens for your videos</h1>
<p>An export takes ${perMinute('edit')} tokens a minute, finding clips in a recording ${perMinute('clips')} a minute. What fails is handed back.</p>
<h2>Plans</h2>
<div class="cards">${PLANS.map(
        ({
          id,
          label,
          tokensPerMonth,
          month,
          year,
        }) => html`<section class="card ${held?.plan === id ? 'chosen' : ''}">
<h3>${label}${held?.plan === id ? ' · your plan' : ''}</h3>
${amount(priceText(month, CURRENCY), 'a month')}
<p>${tokensPerMonth} tokens every month</p>
<form method="post" action="/shop/order">
${order('Pay monthly', { plan: id, interval: 'month' })}
${order(`Pay ${priceText(year, CURRENCY).split(' ')[0]} a year`, { plan: id, interval: 'year' }, true)}
</form></section>`,
      )}</div>
<h2>Top up</h2>
<div class="cards">${PACKS.map(
        (pack, index) => html`<section class="card"><h3>${pack.tokens} tokens</h3>
${amount(priceText(pack, CURRENCY), 'once')}
<form method="post" action="/shop/order">${order('Top up', { packIndex: String(index) }, true)}</form></section>`,
      )}</div>`,
    });
  });

  app.post('/shop/order', async (c) => {
    const { person } = await identify(c.req.raw.headers);
    if (!person) return c.redirect(SIGN_IN, 303);
    const order = parseOrder(Object.fromEntries(new URLSearchParams((await formOf(c)).order)));
    if (!order) return c.redirect('/pricing', 303);
    return c.redirect(`${origin}/shop/checkout/${tickets.issue(person.id, 'order', order, Date.now())}`, 303);
  });
  return app;
}
