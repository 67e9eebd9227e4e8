import type { CookieJar } from '../../desktop/types.ts';
import { mayCarryCredential } from '../../shared/account/mayCarryCredential.ts';
import { API_ORIGIN_VARIABLE } from '../backend/backendOrigin.ts';
import { getLogger } from '../logging/logger.ts';

/** The window waits for this sign-in. */
const TIMEOUT_MS = 5_000;

const RETRY_MS = 50;

/** `npm start` starts the local backend beside the host, whose first question may come before it listens. */
async function onceListening<T>(ask: () => Promise<T>, signal: AbortSignal): Promise<T> {
  for (;;) {
    try {
      return await ask();
    } catch (error) {
      if (signal.aborted) throw error;
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

/** Signs in at start with the account of two environment variables; does nothing without them and never fails. */
export async function devAutoLogin(
  cookies: Pick<CookieJar, 'fetch'>,
  env: Record<string, string | undefined> = process.env,
): Promise<void> {
  const { LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password } = env;
  if (!email || !password) return;
  const log = getLogger('auth');
  const base = env[API_ORIGIN_VARIABLE]?.trim().replace(/\/+$/, '') || 'http://localhost:3000';
  if (!mayCarryCredential(base)) {
    log.warn('[LMX-AUTH-1001] dev-auto-login refused: that backend would get the password in the clear');
    return;
  }
  try {
    const signal = AbortSignal.timeout(TIMEOUT_MS);
    const signIn = () =>
      cookies.fetch(`${base}/api/auth/sign-in/email`, {
        method: 'POST',
        headers: { 'content-type': 'application/json', origin: new URL(base).origin },
        body: JSON.stringify({ email, password }),
        signal,
      });
    const response = await (env.TESSARY_BACKEND_STARTING ? onceListening(signIn, signal) : signIn());
    if (response.ok) log.info(`[dev-auto-login] signed in as ${email}`);
    else log.warn(`[LMX-AUTH-1001] dev-auto-login failed: ${response.status}`);
  } catch (error) {
    log.error('[LMX-AUTH-1001] dev-auto-login error', error);
  }
}
