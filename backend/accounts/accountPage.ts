/*
 * Renders the signed-in person's account as one HTML page: the caller is identified from the
 * request headers, then balance, plan, connected platforms and the latest bookings are read from
 * the service and put into a single template. A social connection also ends at this address, with
 * the platform in the `connected` query, so the handler must answer a browser without a session
 * too.
 */
import { Hono } from 'hono';
import { html } from 'hono/html';
import type { Booking } from '../jobs/ledger.ts';
import { sayPage, showPage } from '../pages/showPage.ts';
import type { Service } from '../service.ts';
import { PLANS } from '../shop/prices.ts';
import { isPlatform, PLATFORMS } from '../social/schedule.ts';

/**
 * Typed over the booking reasons, so a new reason without a label here fails to compile.
 */
const REASONS: Record<Booking['reason'], string> = {
  welcome: 'Free tokens to start',
  reserved: 'Export or analysis',
  refunded: 'Handed back',
  pack: 'Top up',
  plan: 'Tokens of your plan',
};

const dayOf = (at: number) => new Date(at).toLocaleDateString('en', { day: 'numeric', month: 'short' });

/** The account on the web, and the place where connecting a social account ends. */
export function accountPage(service: Service) {
  const app = new Hono();

  app.get('/dashboard/account', async (c) => {
    const asked = c.req.query('connected');
    // Either the label from PLATFORMS or false; the raw query text is never rendered.
    const connected = isPlatform(asked) && PLATFORMS[asked];
    const { person } = await service.identify(c.req.raw.headers);
    // This comes before the redirect below, because the browser that finished a connection may
    // hold no session. In the other order it would show the sign-in form instead of the
    // confirmation.
    if (connected && !person)
      return sayPage(c, `${connected} is connected`, 'You can close this page and go back to Tessary.', {
        menu: false,
      });
    if (!person) return c.redirect('/auth/sign-in');
    const { balance, plan } = service.standing(person);
    const accounts = service.schedule.accountsOf(person.id);
    const bookings = service.ledger.newest(person.id, 20);
    // Stays undefined without a plan, or with an id that PLANS doesn't list; the page then says
    // "None".
    const planName = PLANS.find(({ id }) => id === plan?.plan)?.label;
    return showPage(c, {
      title: 'Account',
      width: 'middle',
      body: html`<h1>${person.name}</h1><p>${person.email}${person.verified ? '' : ' · not verified yet'}</p>
${connected ? html`<div class="stack"><p class="note">${connected} is connected. You can go back to Tessary.</p></div>` : ''}
<dl>
<dt>Tokens</dt><dd>${balance}</dd>
<dt>Plan</dt><dd>${planName ?? 'None'}${plan?.status === 'canceled' ? ' (ends this month)' : ''}</dd>
<dt>Connected accounts</dt><dd>${accounts.map(({ platform, displayName }) => `${PLATFORMS[platform]}: ${displayName}`).join(', ') || 'None'}</dd>
</dl>
<div class="stack row"><a class="button" href="/pricing">Get tokens</a>
<form method="post" action="/auth/sign-out"><button class="quiet">Sign out</button></form></div>
${bookings.length > 0 ? html`<h2>Tokens, newest first</h2>` : ''}
<dl>${bookings.map(({ tokens, reason, at }) => html`<dt>${REASONS[reason]}<small>${dayOf(at)}</small></dt><dd>${tokens > 0 ? '+' : '−'}${Math.abs(tokens)}</dd>`)}</dl>`,
    });
  });
  return app;
}
