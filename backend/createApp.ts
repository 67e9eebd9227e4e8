/*
 * Puts the whole service together: checks that apply to every request, then the API, then the
 * pages, then the answers for unknown addresses and errors. Hono runs handlers in the order they
 * were added, so that order is part of the behaviour. The host and origin check stands before
 * everything else, and the AI routes stand before the general body limit because they bring a
 * larger one. Failures below /api/ are told as JSON, elsewhere as a page.
 */
import { Hono, type MiddlewareHandler } from 'hono';
import { accountPage } from './accounts/accountPage.ts';
import { passwordPages } from './accounts/passwordPages.ts';
import { savedStyleRoutes } from './accounts/savedStyles.ts';
import { signInPages } from './accounts/signInPages.ts';
import { aiRoutes } from './ai/routes.ts';
import { jobRoutes } from './jobs/routes.ts';
import { sayPage } from './pages/showPage.ts';
import { siteRoutes } from './pages/siteRoutes.ts';
import { refuse, type Service, type SignedIn, signedIn } from './service.ts';
import { checkoutPages } from './shop/checkoutPages.ts';
import { pricingAnswer } from './shop/prices.ts';
import { pricingPage } from './shop/pricingPage.ts';
import { shopRoutes } from './shop/routes.ts';
import { shortBodies } from './shortBodies.ts';
import { connectPage } from './social/connectPage.ts';
import { socialRoutes } from './social/routes.ts';

const MAX_BODY_BYTES = 8 * 1024 * 1024;

/** Keeps other websites out: neither their forms nor a name of theirs that points at this machine get an answer. */
const ownPagesOnly =
  (trusted: readonly string[]): MiddlewareHandler =>
  async (c, next) => {
    // The host includes a port that isn't the scheme's default, so the right name on another port
    // is refused as well.
    const { host } = new URL(c.req.url);
    if (!trusted.some((origin) => new URL(origin).host === host))
      return refuse(c, 403, 'foreign_host', 'This service answers on this computer only.');
    // Reading needs no origin. For other methods an origin that is sent must be on the list, even
    // when a credential comes along; the credential counts only when no origin is sent.
    if (c.req.method !== 'GET' && c.req.method !== 'HEAD') {
      const origin = c.req.header('origin');
      // A credential in a header was put there on purpose; a cookie goes along with any request.
      const meant = origin ? trusted.includes(origin) : c.req.header('authorization');
      if (!meant) return refuse(c, 403, 'foreign_origin', 'This request came from another website.');
    }
    return next();
  };

export function createApp(service: Service, trustedOrigins: readonly string[]) {
  const { auth, log } = service;
  const app = new Hono();
  app.use(ownPagesOnly(trustedOrigins));
  app.use(async (c, next) => {
    // The header is set on the way back, when the response of the later handlers exists.
    await next();
    c.header('X-Content-Type-Options', 'nosniff');
  });

  app.get('/api/health', (c) => c.json({ ok: true }));
  app.route('/api/ai', aiRoutes(service));
  // Holds for the routes added below it. Moved above the AI routes, it would cut their 16 MB down
  // to 8.
  app.use(shortBodies(MAX_BODY_BYTES));
  app.all('/api/auth/*', (c) => auth.handler(c.req.raw));
  app.get('/api/config/pricing', (c) => c.json(pricingAnswer));
  app.route('/api/jobs', jobRoutes(service));
  app.route('/api/presets', savedStyleRoutes(service));
  app.route('/api/stripe', shopRoutes(service));
  app.route('/api/social', socialRoutes(service));
  app.route('/api/me', meRoute(service));

  // The page routes share the root, so where two of them match one address, the one added first
  // answers.
  app.route('/', siteRoutes(service.dataFolder));
  app.route('/', signInPages(service));
  app.route('/', passwordPages(service));
  app.route('/', accountPage(service));
  app.route('/', pricingPage(service));
  app.route('/', checkoutPages(service));
  app.route('/', connectPage(service));

  // Reached when no route has answered; a program calling the API gets JSON with a code it can
  // test, a reader gets a page.
  app.notFound((c) =>
    c.req.path.startsWith('/api/')
      ? refuse(c, 404, 'not_found', 'There is nothing at this address.')
      : sayPage(c, 'Nothing here', 'This page does not exist.', { status: 404 }),
  );
  app.onError((error, c) => {
    // An engine failure carries the end of the engine's stderr as its cause, which reaches the log
    // this way but not the answer.
    const cause = error.cause ? ` (${error.cause})` : '';
    // The path may carry a ticket: only the route is named. Work that nobody waits for any longer has not failed.
    if (!c.req.raw.signal.aborted)
      log(`${c.req.method} ${c.req.routePath} failed: ${error.stack ?? error.message}${cause}`);
    // The answer stays general in both forms; the details are in the log alone.
    return c.req.path.startsWith('/api/')
      ? refuse(c, 500, 'failed', 'Something went wrong. Try again.')
      : sayPage(c, 'Something went wrong', 'Try again. The log of this service tells more.', { status: 500 });
  });
  return app;
}

/** GET /api/me: the profile that the app shows. */
function meRoute(service: Service) {
  return new Hono<SignedIn>().get('/', signedIn(service), (c) => {
    const { id, email, name, verified } = c.var.person;
    // Without a plan, both the plan and the subscription status are sent as null, so the fields
    // are present either way.
    const { balance, plan } = service.standing(c.var.person);
    return c.json({
      user: { id, email, name },
      balance,
      plan: plan?.plan ?? null,
      subscriptionStatus: plan?.status ?? null,
      features: { socialScheduling: service.offersScheduling },
      canUseAi: verified,
    });
  });
}
