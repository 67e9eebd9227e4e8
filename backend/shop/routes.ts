/*
 * Gives the app links to the shop's pages. Each route issues a ticket for the signed-in person and
 * puts it into the address, so the browser that opens it needs no session.
 */
import { Hono } from 'hono';
import { isRec } from '../../shared/general/typeGuards.ts';
import { jsonOf, refuse, type Service, type SignedIn, signedIn } from '../service.ts';
import { parseOrder } from './order.ts';

/** Below /api/stripe: the addresses of the shop's own pages, which take the place of a payment provider's. */
export function shopRoutes(service: Service) {
  const { tickets, origin } = service;
  // Runs before both routes, which is why they can read `c.var.person` unchecked.
  const app = new Hono<SignedIn>().use(signedIn(service));

  app.post('/checkout', async (c) => {
    const body = await jsonOf(c);
    // Broken JSON and values that aren't records end in the same refusal as an unknown order.
    const order = isRec(body) ? parseOrder(body) : null;
    if (!order) return refuse(c, 400, 'not_for_sale', "That isn't for sale.");
    const ticket = tickets.issue(c.var.person.id, 'order', order, Date.now());
    return c.json({ url: `${origin}/shop/checkout/${ticket}` });
  });

  app.post('/portal', (c) => {
    const ticket = tickets.issue(c.var.person.id, 'plan', null, Date.now());
    return c.json({ url: `${origin}/shop/plan/${ticket}` });
  });
  return app;
}
