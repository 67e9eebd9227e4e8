/*
 * Supplies the hooks that the auth library runs around its endpoints. The one before counts
 * password tries and messages per address and checks profile texts, so a refusal is thrown before
 * the endpoint does any work; the one after clears the tries once somebody is signed in. The
 * counts live in memory for as long as the returned hooks do, and start from zero with a new
 * process.
 */
import { APIError, createAuthMiddleware, getSessionFromCtx } from 'better-auth/api';
import { DEMO_USER_EMAIL } from '../../shared/account/demoUser.ts';
import { isRec } from '../../shared/general/typeGuards.ts';
import { createLimit } from './limit.ts';

const HOUR_MS = 3600 * 1000;
const MAX_NAME_LENGTH = 200;

const tooMany = (message: string) =>
  new APIError('TOO_MANY_REQUESTS', { code: 'TOO_MANY_REQUESTS', message });

const addressOf = (body: unknown): string =>
  isRec(body) && typeof body.email === 'string' ? body.email.toLowerCase() : '';

/** Bounds the guessing of a password and the messages to one address, whichever page or program asks. */
export function createAttemptLimits() {
  // A sixth of an hour is 600,000 ms, the ten minutes that the refusal below names.
  const passwords = createLimit(20, HOUR_MS / 6);
  const messages = createLimit(5, HOUR_MS);
  // The try is counted before the password is checked, so correct ones count as well until the
  // hook after signing in forgets them.
  const tryPassword = (address: string | undefined) => {
    if (address && !passwords.take(address, Date.now()))
      throw tooMany('Too many tries for this address. Wait ten minutes, then try again.');
  };

  return {
    before: createAuthMiddleware(async (context) => {
      const { path, body } = context;
      const address = addressOf(body);
      if (path === '/sign-in/email') tryPassword(address);
      // Without a limit, anyone at a signed-in computer could guess the current password endlessly.
      if (path === '/change-password') tryPassword((await getSessionFromCtx(context))?.user.email);
      // The path is part of the key, so verification and reset messages have five an hour each.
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
      // The auth library would store a name of any type in the database.
      if (path === '/update-user' && typeof body?.name !== 'string')
        throw new APIError('BAD_REQUEST', { code: 'BAD_NAME', message: 'A name is a text.' });
      const isProfile = path === '/sign-up/email' || path === '/update-user';
      // A missing text counts as length 0; 200 characters pass and 201 are refused.
      if (isProfile && [body?.name, body?.image].some((text) => String(text ?? '').length > MAX_NAME_LENGTH))
        throw new APIError('BAD_REQUEST', {
          code: 'BAD_NAME',
          message: `A name has at most ${MAX_NAME_LENGTH} characters.`,
        });
    }),
    after: createAuthMiddleware(async ({ path, body, context }) => {
      if (path === '/sign-in/email' && context.newSession) passwords.forget(addressOf(body));
    }),
  };
}
