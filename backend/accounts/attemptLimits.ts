import { APIError, createAuthMiddleware } from 'better-auth/api';
import { DEMO_USER_EMAIL } from '../../shared/account/demoUser.ts';
import { createLimit } from './limit.ts';

const HOUR_MS = 3600 * 1000;

const tooMany = (message: string) =>
  new APIError('TOO_MANY_REQUESTS', { code: 'TOO_MANY_REQUESTS', message });

/** Bounds the guessing of a password and the messages to one address, whichever page or program asks. */
export function createAttemptLimits() {
  const passwords = createLimit(20, HOUR_MS / 6);
  const messages = createLimit(5, HOUR_MS);
  const addressOf = (body: unknown) =>
    String((body as { email?: unknown } | undefined)?.email ?? '').toLowerCase();

  return {
    before: createAuthMiddleware(async ({ path, body }) => {
      const address = addressOf(body);
      if (path === '/sign-in/email' && !passwords.take(address, Date.now()))
        throw tooMany('Too many tries for this address. Wait ten minutes, then try again.');
      if (
        (path === '/send-verification-email' || path === '/request-password-reset') &&
        !messages.take(`${path} ${address}`, Date.now())
      )
        throw tooMany('Too many messages for this address. Try again in an hour.');
      if (path === '/sign-up/email' && address === DEMO_USER_EMAIL)
        throw new APIError('UNPROCESSABLE_ENTITY', {
          code: 'RESERVED_ADDRESS',
          message: 'This address is reserved.',
        });
    }),
    after: createAuthMiddleware(async ({ path, body, context }) => {
      if (path === '/sign-in/email' && context.newSession) passwords.forget(addressOf(body));
    }),
  };
}
