/*
 * Lets a signed-in person connect social accounts, get a caption and plan, list or cancel posts.
 * The session middleware comes before the routes, so handlers that need an owner take the id from
 * `c.var.person`, not from the request. Bodies are checked here or in `parsePost` before
 * `schedule` stores anything.
 */
import { Hono } from 'hono';
import { isRec } from '../../shared/general/typeGuards.ts';
import { jsonOf, refuse, type Service, type SignedIn, signedIn } from '../service.ts';
import { isPlatform, parsePost } from './schedule.ts';
import { writeCaption } from './writeCaption.ts';

/** Below /api/social. */
export function socialRoutes(service: Service) {
  const { schedule } = service;
  const app = new Hono<SignedIn>().use(signedIn(service));

  app.get('/accounts', (c) => c.json({ accounts: schedule.accountsOf(c.var.person.id) }));

  app.post('/connect', async (c) => {
    const body = await jsonOf(c);
    // A missing `redirectUrl` is no error: the ticket is issued without a path to return to.
    const wanted = isRec(body) && typeof body.redirectUrl === 'string' ? body.redirectUrl : '';
    // Its path alone: the ticket's page sends people back to our own pages only.
    const back = URL.canParse(wanted) ? new URL(wanted).pathname : '';
    const ticket = service.tickets.issue(c.var.person.id, 'connect', { back }, Date.now());
    return c.json({ url: `${service.origin}/social/connect/${ticket}` });
  });

  app.post('/caption', async (c) => {
    const body = await jsonOf(c);
    if (!isRec(body) || typeof body.text !== 'string')
      return refuse(c, 400, 'no_text', 'There is no transcript to write from.');
    // An unknown platform is not refused but written for as TikTok, with its limit of 2200
    // characters.
    return c.json({ caption: writeCaption(body.text, isPlatform(body.platform) ? body.platform : 'tiktok') });
  });

  app.get('/schedule', (c) => c.json({ posts: schedule.postsOf(c.var.person.id, Date.now()) }));

  app.post('/schedule', async (c) => {
    const { id } = c.var.person;
    // Checked against this person's accounts only, so another person's account id is refused.
    const post = parsePost(await jsonOf(c), schedule.accountsOf(id), Date.now());
    if (typeof post === 'string') return refuse(c, 400, 'bad_post', post);
    schedule.add(id, post);
    return c.body(null, 204);
  });

  // An unknown id and someone else's post get the same 404.
  app.delete('/schedule/:id', (c) =>
    schedule.cancel(c.var.person.id, c.req.param('id'))
      ? c.body(null, 204)
      : refuse(c, 404, 'no_post', 'There is no such post.'),
  );
  return app;
}
