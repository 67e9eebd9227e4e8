import { betterAuth } from 'better-auth';
import { isAPIError } from 'better-auth/api';
import { oneTimeToken } from 'better-auth/plugins/one-time-token';
import Database from 'better-sqlite3';
import { MIN_PASSWORD_LENGTH } from '../../shared/account/password.ts';
import type { Log } from '../data/log.ts';
import { createAttemptLimits } from './attemptLimits.ts';
import type { Outbox } from './outbox.ts';

const DAY_SEC = 24 * 3600;

const stackOf = (error: unknown) => (error instanceof Error ? (error.stack ?? error.message) : String(error));

interface AuthSettings {
  /** Its own file: the library's transactions span several turns of the event loop, ours must never wait in one. */
  file: string;
  origin: string;
  trustedOrigins: string[];
  secret: string;
  outbox: Outbox;
  log: Log;
}

export type Auth = Awaited<ReturnType<typeof createAuth>>['auth'];

/** Accounts, sessions and one-time tokens under /api/auth/. */
export async function createAuth({ file, origin, trustedOrigins, secret, outbox, log }: AuthSettings) {
  const database = new Database(file);
  database.pragma('journal_mode = WAL');
  const auth = betterAuth({
    appName: 'Tessary',
    baseURL: origin,
    trustedOrigins,
    secret,
    database,
    telemetry: { enabled: false },
    logger: { level: 'error', log: (level, message) => log(`accounts ${level}: ${message}`) },
    onAPIError: {
      // Refused sign-ins are normal answers and are not logged as errors.
      onError: (error) => {
        if (!isAPIError(error) || error.statusCode >= 500) log(`accounts failed: ${stackOf(error)}`);
      },
    },
    emailAndPassword: {
      enabled: true,
      minPasswordLength: MIN_PASSWORD_LENGTH,
      revokeSessionsOnPasswordReset: true,
      sendResetPassword: async ({ user, token }) => {
        const path = outbox({
          to: user.email,
          subject: 'Choose a new password for Tessary',
          text: `Open this link within an hour to choose a new password:\n${origin}/auth/reset-password?token=${token}\n\nIf you didn't ask for it, nothing changes.`,
        });
        // The link is never logged: anyone who reads it could take over the account.
        log(`A message for ${user.email} is in ${path}`);
      },
    },
    emailVerification: {
      sendOnSignUp: true,
      expiresIn: DAY_SEC,
      sendVerificationEmail: async ({ user, token }) => {
        const query = new URLSearchParams({ token, callbackURL: '/auth/verified' });
        const link = `${origin}/api/auth/verify-email?${query}`;
        outbox({
          to: user.email,
          subject: 'Verify your email for Tessary',
          text: `Open this link within a day to verify your email and get your free tokens:\n${link}`,
        });
        log(`To verify ${user.email}, open ${link}`);
      },
    },
    session: {
      expiresIn: 180 * DAY_SEC,
      // A refreshed cookie in a late answer could overwrite that of a user who signed in meanwhile.
      disableSessionRefresh: true,
      // Else the list of sessions is refused a day after signing in.
      freshAge: 0,
    },
    // The library's rate limit counts by IP address, which is the same for every user on this machine.
    rateLimit: { enabled: false },
    hooks: createAttemptLimits(),
    // /verify-password would bypass the attempt limits, and /error shows any text given in its URL.
    disabledPaths: ['/verify-password', '/error'],
    plugins: [oneTimeToken({ disableClientRequest: true, storeToken: 'hashed' })],
    advanced: {
      useSecureCookies: false,
      ipAddress: { disableIpTracking: true },
      // The library drops this check when it runs under a test runner.
      disableOriginCheck: false,
      disableCSRFCheck: false,
    },
  });
  await (await auth.$context).runMigrations();
  return { auth, close: () => database.close() };
}
