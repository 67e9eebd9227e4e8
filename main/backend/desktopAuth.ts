import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { CookieJar } from '../../desktop/types.ts';
import { getLogger } from '../logging/logger.ts';

const AUTH_WINDOW_MS = 600_000;
const VERIFY_TIMEOUT_MS = 20_000;

export interface DesktopAuth {
  /** Opens the sign-in page in the browser; false without a usable backend. */
  beginDesktopAuth(): boolean;
  cancelDesktopAuth(): void;
  /** Trades the link that the browser handed back for a session; false when it is refused. */
  completeDesktopAuth(link: string): Promise<boolean>;
}

function sameNonce(a: string, b: string): boolean {
  const [left, right] = [Buffer.from(a), Buffer.from(b)];
  return left.length === right.length && timingSafeEqual(left, right);
}

export function createDesktopAuth({
  base,
  cookies,
  openExternal,
  now = Date.now,
}: {
  base: () => string;
  cookies: Pick<CookieJar, 'fetch'>;
  openExternal: (url: string) => Promise<void>;
  now?: () => number;
}): DesktopAuth {
  const log = getLogger('auth');
  let pending: { state: string; expiresAt: number } | null = null;

  const verify = async (token: string): Promise<boolean> => {
    try {
      const response = await cookies.fetch(`${base()}/api/auth/one-time-token/verify`, {
        method: 'POST',
        headers: { 'content-type': 'application/json', origin: new URL(base()).origin },
        body: JSON.stringify({ token }),
        signal: AbortSignal.timeout(VERIFY_TIMEOUT_MS),
      });
      if (response.ok) log.info('desktop sign-in completed via browser handoff');
      else log.warn(`[LMX-AUTH-1002] sign-in handoff rejected: ${response.status}`);
      return response.ok;
    } catch (error) {
      log.error('[LMX-AUTH-1002] sign-in handoff error', error);
      return false;
    }
  };

  return {
    beginDesktopAuth() {
      if (!URL.canParse('/auth/desktop-start', base())) {
        log.warn('[LMX-AUTH-1003] no usable backend origin for sign-in');
        return false;
      }
      const url = new URL('/auth/desktop-start', base());
      const state = randomBytes(24).toString('hex');
      pending = { state, expiresAt: now() + AUTH_WINDOW_MS };
      url.searchParams.set('state', state);
      openExternal(url.href).catch(() => {});
      return true;
    },
    cancelDesktopAuth() {
      pending = null;
    },
    async completeDesktopAuth(link) {
      const query = URL.canParse(link) ? new URL(link).searchParams : null;
      const [token, state] = [query?.get('token'), query?.get('state')];
      if (!token || !state) return false;
      if (!pending) {
        log.warn('[LMX-AUTH-1004] ignored sign-in link with no sign-in in progress');
        return false;
      }
      if (now() > pending.expiresAt) {
        pending = null;
        log.warn('[LMX-AUTH-1004] ignored expired sign-in link');
        return false;
      }
      if (!sameNonce(state, pending.state)) {
        log.warn('[LMX-AUTH-1004] ignored sign-in link with mismatched state');
        return false;
      }
      // Claimed before the request goes out: a second copy of the link finds nothing pending.
      pending = null;
      return verify(token);
    },
  };
}
