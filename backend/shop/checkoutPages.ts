/*
 * Serves two pages that know their visitor by the ticket in the path and not by a session: the
 * ticket names the account and, at the checkout, the order. GET shows a page; POST changes
 * something and then redirects with 303. A switch of plans isn't booked on the plan page: it
 * issues a new order ticket and leads to the checkout, so plans and packs are both booked there.
 */
import { type Context, Hono } from 'hono';
import { html } from 'hono/html';
import { formOf, type Markup, sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import type { Order } from './order.ts';
import { monthsAfter } from './plans.ts';
import { CURRENCY, PLANS, priceText } from './prices.ts';

export const NO_MONEY: Markup = html`<p class="note"><strong>No money moves.</strong> This shop is part of the Tessary on this computer: nobody is charged, and it asks for no card.</p>`;

const expired = (c: Context) =>
  sayPage(c, 'This page has expired', 'Open it again from Tessary. Nothing was booked here.', {
    menu: false,
    status: 410,
  });

const dateOf = (at: number) => new Date(at).toLocaleDateString('en', { day: 'numeric', month: 'long' });

/** The checkout and the page that manages a plan, each for whoever holds its ticket. */
export function checkoutPages({ tickets, ledger, plans }: Service) {
  const app = new Hono();

  app.on(['GET', 'POST'], '/shop/checkout/:ticket', async (c) => {
    const now = Date.now();
    const ticket = tickets.read<Order>(c.req.param('ticket'), 'order', now);
    if (!ticket) return expired(c);
    const { account, details: order, id } = ticket;
    const tokens = order.kind === 'pack' ? order.pack.tokens : order.plan.tokensPerMonth;
    if (c.req.method === 'POST') {
      // A second press books nothing, since both bookings have the ticket's id as their reference.
      if (order.kind === 'plan') plans.take(account, order.plan, id, now);
      else ledger.book({ account, tokens, reason: 'pack', reference: id, at: now });
      // With 303 the browser fetches the page by GET, so a reload doesn't send the form again.
      // That GET finds the booking and shows the new balance.
      return c.redirect(`/shop/checkout/${id}`, 303);
    }
    // Plans book each month under the reference and its number, so a ticket "abc" is found as
    // "abc:1", while a pack uses the bare id. Asking the ledger and not the plan's row keeps this
    // answer true after a later switch has replaced the row.
    const booked = order.kind === 'plan' ? ledger.has('plan', `${id}:1`) : ledger.has('pack', id);
    if (booked)
      return sayPage(
        c,
        `${tokens} tokens added`,
        `You have ${ledger.balance(account)} tokens now. Go back to Tessary: it shows them by itself.`,
        { menu: false },
      );
    // A pack is itself a price; a plan has one for each interval.
    const price = order.kind === 'pack' ? order.pack : order.plan[order.interval];
    const name = order.kind === 'pack' ? `${tokens} tokens` : `${order.plan.label} plan`;
    return showPage(c, {
      title: 'Checkout',
      menu: false,
      body: html`<h1>${name}</h1>
<dl>
<dt>Tokens</dt><dd>${tokens}${order.kind === 'plan' ? ' a month' : ''}</dd>
<dt>Price</dt><dd>${priceText(price, order.currency)}${order.kind === 'plan' ? ` a ${order.interval}` : ''}</dd>
</dl>
<form method="post">${NO_MONEY}<button>${order.kind === 'pack' ? `Add ${tokens} tokens` : 'Start the plan'}</button></form>`,
    });
  });

  app.on(['GET', 'POST'], '/shop/plan/:ticket', async (c) => {
    const now = Date.now();
    const ticket = tickets.read<null>(c.req.param('ticket'), 'plan', now);
    if (!ticket) return expired(c);
    const { account } = ticket;
    // Brings the plan up to date before it is shown or changed. A cancelled plan whose month is
    // over is dropped here, so "keep" can't revive it: the status update then finds no row.
    plans.renew(account, now);
    if (c.req.method === 'POST') {
      const { action, plan: wanted } = await formOf(c);
      const plan = PLANS.find(({ id }) => id === wanted);
      // A known plan goes before any action. An unknown one falls through, and without a valid
      // action the page is just shown again.
      if (plan) {
        const order: Order = { kind: 'plan', plan, interval: 'month', currency: CURRENCY };
        return c.redirect(`/shop/checkout/${tickets.issue(account, 'order', order, now)}`, 303);
      }
      // Only the status changes. Start and booked months stay, so a plan that is kept goes on with
      // the same dates.
      if (action === 'cancel') plans.setStatus(account, 'canceled');
      if (action === 'keep') plans.setStatus(account, 'active');
      return c.redirect(`/shop/plan/${ticket.id}`, 303);
    }
    const held = plans.of(account);
    // This is the very object from PLANS, which lets the cards below leave it out by identity.
    // Without a plan it is undefined, and no card is left out.
    const current = PLANS.find(({ id }) => id === held?.plan);
    // The end of the months booked so far: started on 31 January with 1 month booked, that is 28
    // February in a common year.
    const next = held ? dateOf(monthsAfter(held.started_at, held.months)) : '';
    const state = !held
      ? 'You have no plan yet.'
      : held.status === 'canceled'
        ? `Cancelled: it ends on ${next}. Your tokens stay.`
        : `The next ${current?.tokensPerMonth} tokens come on ${next}.`;
    const button =
      held?.status === 'canceled'
        ? html`<button name="action" value="keep">Keep the plan</button>`
        : html`<button class="quiet" name="action" value="cancel">Cancel the plan</button>`;
    return showPage(c, {
      title: 'Your plan',
      menu: false,
      width: 'wide',
      body: html`<h1>${current ? `${current.label} plan` : 'Your plan'}</h1><p>${state}</p>
<div class="stack">${NO_MONEY}</div>
${held ? html`<form method="post" class="row">${button}</form>` : ''}
<h2>${held ? 'Switch to' : 'Choose a plan'}</h2>
<div class="cards">${PLANS.filter((plan) => plan !== current).map(
        ({ id, label, tokensPerMonth, month }) => html`<section class="card"><h3>${label}</h3>
<p>${tokensPerMonth} tokens a month<br>${priceText(month, CURRENCY)}</p>
<form method="post"><button class="quiet" name="plan" value="${id}">${held ? 'Switch' : 'Choose'}</button></form></section>`,
      )}</div>`,
    });
  });
  return app;
}
