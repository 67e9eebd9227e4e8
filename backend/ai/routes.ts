import { Hono } from 'hono';
import { refuse, type Service, type SignedIn, signedIn } from '../service.ts';

/** Below /api/ai: what hears and reads speech. */
export function aiRoutes(service: Service) {
  const app = new Hono<SignedIn>().use(signedIn(service), async (c, next) =>
    c.var.person.verified ? next() : refuse(c, 403, 'email_unverified', 'Verify your email first.'),
  );
  const unavailable = 'This service has no speech recognition.';
  app.post('/preview', (c) => refuse(c, 501, 'not_available', unavailable));
  app.post('/autoedit', (c) => refuse(c, 501, 'not_available', unavailable));
  return app;
}
