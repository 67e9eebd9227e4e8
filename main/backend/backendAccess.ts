import type { ApiReply } from '../../bridge/records/host.ts';
import type { CookieJar } from '../../desktop/types.ts';
import { mayCarryCredential } from '../../shared/account/mayCarryCredential.ts';
import { isRec } from '../../shared/general/typeGuards.ts';
import { getLogger } from '../logging/logger.ts';
import { backendBase, isAllowedApiUrl } from './backendOrigin.ts';

const API_TIMEOUT_MS = 20_000;
export const API_TIMEOUT_SLOW_MS = 60_000;
const SLOW_PATHS = ['/api/social/caption', '/api/jobs/start'];
const SIGN_OUT_PATH = '/api/auth/sign-out';
/** The request headers that the page may set; all others are dropped. */
const PASSED_HEADERS = ['content-type', 'accept', 'authorization'];
const SESSION_COOKIES = ['__Secure-better-auth.session_token', 'better-auth.session_token'] as const;

const BLOCKED: ApiReply = { status: 403, ok: false, body: '' };

type Env = Record<string, string | undefined>;
type Fields = Record<string, unknown>;

const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value !== '' ? value : undefined;

function apiTimeoutMs(url: string): number {
  const path = URL.canParse(url) ? new URL(url).pathname : '';
  return SLOW_PATHS.some((slow) => path.startsWith(slow)) ? API_TIMEOUT_SLOW_MS : API_TIMEOUT_MS;
}

function backendHeaders(url: string, given: unknown): Record<string, string> {
  const headers = isRec(given) ? given : {};
  const passed = PASSED_HEADERS.flatMap((name) => {
    const value = textOf(headers[name]) ?? textOf(headers[name.toUpperCase()]);
    return value === undefined ? [] : [[name, value]];
  });
  // The backend's sign-in library takes posts only from clients that name their origin.
  return { origin: new URL(url).origin, ...Object.fromEntries(passed) };
}

export interface BackendAccess {
  base(): string;
  isAllowedApiUrl(url: unknown): boolean;
  /** Carries out one request of the page; fails only when nothing answers in time. */
  apiFetch(url: unknown, request: unknown): Promise<ApiReply>;
  /** A request of the host itself to a path of the backend, signed in like the app. */
  ask(path: string, init?: RequestInit): Promise<Response>;
  /** What the engine settles its jobs with; the empty text when nobody is signed in. */
  sessionCredential(): Promise<string>;
  /** The profile behind the stored session, or behind the credential given; null when the service names none. */
  readMe(credential?: string): Promise<unknown>;
}

export function createBackendAccess({
  cookies,
  isPackaged,
  env = process.env,
}: {
  cookies: CookieJar;
  isPackaged: boolean;
  env?: Env;
}): BackendAccess {
  const log = getLogger('api');
  const base = () => backendBase(isPackaged, env);
  const isAllowed = (url: unknown): url is string => isAllowedApiUrl(url, isPackaged, env);
  const demoKey = () => env.DEMO_ACCESS_KEY ?? '';

  const sessionCookies = async (url: string) => {
    const kept = await cookies.get(url);
    return SESSION_COOKIES.flatMap((name) =>
      kept.filter((cookie) => cookie.name === name && cookie.value !== ''),
    );
  };

  /** A sign-out holds on this machine whatever the server answers; a session begun meanwhile is another one. */
  const forgetSession = async (url: string, before: { name: string; value: string }[]) => {
    const now = await sessionCookies(url);
    for (const { name, value } of before) {
      if (now.some((cookie) => cookie.name === name && cookie.value === value))
        await cookies.remove(url, name);
    }
  };

  const send = async (url: string, request: Fields): Promise<ApiReply> => {
    const limitMs = apiTimeoutMs(url);
    const signal = AbortSignal.timeout(limitMs);
    try {
      const response = await cookies.fetch(url, {
        method: textOf(request.method) ?? 'GET',
        headers: backendHeaders(url, request.headers),
        body: textOf(request.body),
        signal,
      });
      return { status: response.status, ok: response.ok, body: await response.text() };
    } catch (error) {
      if (!signal.aborted) throw error;
      log.warn(`[LMX-API-2002] backend did not answer within ${limitMs}ms`);
      throw new Error(`The server did not respond within ${Math.round(limitMs / 1000)}s. (LMX-API-2002)`);
    }
  };

  const ask = (path: string, init: RequestInit = {}): Promise<Response> => {
    const url = base() + path;
    const key = demoKey();
    const headers = { origin: new URL(url).origin, ...(key ? { authorization: `Bearer ${key}` } : {}) };
    return cookies.fetch(url, { ...init, headers });
  };

  return {
    base,
    isAllowedApiUrl: isAllowed,
    ask,

    async apiFetch(url, request) {
      if (!isAllowed(url)) {
        log.warn('[LMX-API-2004] blocked apiFetch to non-backend origin');
        return BLOCKED;
      }
      const fields = isRec(request) ? request : {};
      if (new URL(url).pathname !== SIGN_OUT_PATH) return send(url, fields);
      const before = await sessionCookies(url);
      try {
        return await send(url, fields);
      } finally {
        await forgetSession(url, before);
      }
    },

    async sessionCredential() {
      const key = demoKey();
      if (key) return key;
      const url = base();
      return URL.canParse(url) ? ((await sessionCookies(url))[0]?.value ?? '') : '';
    },

    async readMe(credential) {
      const path = '/api/me';
      const url = base() + path;
      const init = { signal: AbortSignal.timeout(apiTimeoutMs(url)), redirect: 'error' as const };
      let response: Response;
      if (credential === undefined) response = await ask(path, init);
      else {
        const { origin } = new URL(url);
        const proof: Record<string, string> = demoKey()
          ? { authorization: `Bearer ${credential}` }
          : {
              cookie: [...SESSION_COOKIES]
                .reverse()
                .map((name) => `${name}=${credential}`)
                .join('; '),
            };
        response = await fetch(url, {
          ...init,
          headers: { origin, ...(mayCarryCredential(url) ? proof : {}) },
        });
      }
      return response.ok ? response.json() : null;
    },
  };
}
