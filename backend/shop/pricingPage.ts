/*
 * Shows the prices and takes the first step of a purchase in the browser. Each buying button
 * carries its order as a query string in the field `order`; the POST route unpacks it, lets
 * `parseOrder` match it with the lists, and leads to the checkout with a new ticket. Nothing is
 * booked here. Signed-out visitors see the same cards, with links to the sign-in page in place of
 * the buttons.
 */
import { Hono } from 'hono';
import { html } from 'hono/html';
import { perMinute } from '../jobs/priceOf.ts';
import { formOf, type Markup, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import { NO_MONEY } from './checkoutPages.ts';
import { parseOrder } from './order.ts';
import { CURRENCY, PACKS, type Pack, PLANS, type Plan, priceText } from './prices.ts';

const SIGN_IN = `/auth/sign-in?${new URLSearchParams({ next: '/pricing' })}`;

/** The plan whose button stands out. */
const POPULAR = PLANS[1];

/** Who looks: signed out, or the id of the plan they hold. */
type Viewer = { signedIn: boolean; plan: string | undefined };

/** "£12 inc. VAT" with its unit set small. */
const amount = (price: string, unit = ''): Markup => {
  // Splits at the spaces: "£12 inc. VAT" gives "£12" and "inc. VAT", while "$15" leaves the rest
  // empty.
  const [sum, ...rest] = price.split(' ');
  return html`<p class="amount">${sum} <small>${rest.join(' ')} ${unit}</small></p>`;
};

/**
 * A browser sends only the pressed button's value, so two buttons in one form can share the name.
 * The monthly one of the first plan sends "plan=starter&interval=month"; without a currency,
 * `parseOrder` takes pounds.
 */
const orderButton = ({ signedIn }: Viewer, label: string, order: Record<string, string>, look = 'quiet') =>
  signedIn
    ? html`<button class="${look}" name="order" value="${new URLSearchParams(order)}">${label}</button>`
    : html`<a class="button ${look}" href="${SIGN_IN}">${label}</a>`;

function planCard(plan: Plan, viewer: Viewer): Markup {
  const { id, label, tokensPerMonth, month, year } = plan;
  const price = html`${amount(priceText(month, CURRENCY), 'a month')}<p>${tokensPerMonth} tokens every month</p>`;
  // The plan somebody holds gets no buttons, so it can't be ordered again from this card.
  if (viewer.plan === id)
    return html`<section class="card chosen"><h3>${label} · your plan</h3>${price}
<p>Change or cancel it with "Manage plan" in Tessary.</p></section>`;
  // Only the sum fits on the button: 10000 pence become "£120 inc. VAT", then "£120".
  const yearly = `Pay ${priceText(year, CURRENCY).split(' ')[0]} a year`;
  // The empty text matters: undefined would bring back the default "quiet".
  const look = plan === POPULAR ? '' : 'quiet';
  return html`<section class="card"><h3>${label}</h3>${price}
<form method="post" action="/shop/order">
${orderButton(viewer, 'Pay monthly', { plan: id, interval: 'month' }, look)}
${orderButton(viewer, yearly, { plan: id, interval: 'year' })}
</form></section>`;
}

const packCard = (pack: Pack, index: number, viewer: Viewer): Markup =>
  html`<section class="card"><h3>${pack.tokens} tokens</h3>${amount(priceText(pack, CURRENCY))}
<form method="post" action="/shop/order">${orderButton(viewer, 'Top up', { packIndex: String(index) })}</form></section>`;

/** Plans, packs and what work costs; buying starts here too for whoever is signed in in the browser. */
export function pricingPage({ identify, tickets, standing }: Service) {
  const app = new Hono();

  app.get('/pricing', async (c) => {
    const { person } = await identify(c.req.raw.headers);
    // `plan` is null for a person without one, and then no card is marked as chosen.
    const viewer = { signedIn: !!person, plan: person ? standing(person).plan?.plan : undefined };
    return showPage(c, {
      title: 'Pricing',
      width: 'wide',
      body: html`<h1>Tokens for your videos</h1>
<p>An export takes ${perMinute('edit')} tokens a minute, finding clips in a recording ${perMinute('clips')} a minute. What fails is handed back.</p>
<div class="stack">${NO_MONEY}</div>
<h2>Plans</h2>
<div class="cards">${PLANS.map((plan) => planCard(plan, viewer))}</div>
<h2>Top up</h2>
<div class="cards">${PACKS.map((pack, index) => packCard(pack, index, viewer))}</div>`,
    });
  });

  app.post('/shop/order', async (c) => {
    const { person } = await identify(c.req.raw.headers);
    // The session may have ended since the page was shown. The order isn't carried along, so it
    // has to be chosen again after signing in.
    if (!person) return c.redirect(SIGN_IN, 303);
    // Without the field this becomes an empty record, which `parseOrder` answers with null. All
    // values are text here, so a pack arrives as "1" and not 1.
    const order = parseOrder(Object.fromEntries(new URLSearchParams((await formOf(c)).order)));
    if (!order) return c.redirect('/pricing', 303);
    return c.redirect(`/shop/checkout/${tickets.issue(person.id, 'order', order, Date.now())}`, 303);
  });
  return app;
}
