/*
 * Sends backend requests through the host and turns each reply into parsed JSON, undefined or a
 * thrown error. For a refused reply, refusal picks the error and notifies the listeners for a lost
 * session or an unverified email before req throws it. The requests share one promise of the demo
 * key; whether that key is empty also decides how a 401 or 402 is read.
 */
import { hostConfig, lumvex } from '../../../bridge/client.ts';
import type { ApiReply, ApiRequest } from '../../../bridge/records/host.ts';
import { appError, type ErrorDetail, isAppError } from '../../../shared/errors/appError.ts';
import type { ErrorCode } from '../../../shared/errors/catalogue.ts';
import { createChanges } from '../../../shared/general/changes.ts';
import { parseJson } from '../../../shared/general/parseJson.ts';
import { isRec } from '../../../shared/general/typeGuards.ts';
import { rlog } from '../log/rlog.ts';

/** Paths on which a 401 means wrong credentials, not a lost session. */
const CREDENTIAL_PATHS = ['/api/auth/sign-in/', '/api/auth/sign-up/', '/api/auth/change-password'];
/**
 * Compared with the body's length in characters. A longer body isn't parsed, and the refusal is
 * judged by its status alone.
 */
const ERROR_BODY_MAX = 16_384;
export const OUT_OF_TOKENS_MESSAGE = 'Not enough tokens left for this export. Buy more to carry on.';

const log = rlog('api');
const sessionLost = createChanges();
const emailUnverified = createChanges();
export const onSessionLost = sessionLost.subscribe;
export const onEmailUnverified = emailUnverified.subscribe;

export const backendOrigin = (): string => hostConfig().backendOrigin;

/**
 * Holds the promise and not the key, so requests that start before it settles share one call to
 * the host.
 */
let demoKey: Promise<string> | null = null;
/** The demo key is requested once; if that request fails, there is none. */
const getDemoKey = (): Promise<string> => {
  demoKey ??= lumvex()
    .getDemoKey()
    .catch(() => '');
  return demoKey;
};

function errorCodeOf(body: string): string | undefined {
  if (body.length > ERROR_BODY_MAX) return undefined;
  const value = parseJson(body);
  const code = isRec(value) ? value.code : undefined;
  return typeof code === 'string' && code !== '' ? code : undefined;
}

/** Logs the error with its code and returns it for the caller to throw. */
function failure(
  code: ErrorCode,
  text: string,
  detail: ErrorDetail & { path: string; status?: number },
  cause?: unknown,
) {
  const { path, status } = detail;
  log.error(`[${code}] ${path} ${text}`, status === undefined ? { path } : { path, status });
  return appError(code, detail, cause);
}

function refusal(path: string, { status, body }: ApiReply, isDemo: boolean): Error {
  // Has to come before the 401 rule: here the status concerns the demo key, so no lost session may
  // be signalled. The plain Error also keeps a 402 from passing as missing tokens in
  // isOutOfTokens.
  if (isDemo && (status === 401 || status === 402)) {
    log.error('[LMX-API-2003] demo access unavailable', { path, status });
    const reason =
      status === 402
        ? 'the demo budget is used up'
        : "this demo build's access key has expired or been revoked";
    return new Error(`Demo access unavailable: ${reason}.`);
  }
  // Matched by prefix: /api/auth/sign-in/email starts with the first entry, so its 401 falls
  // through to LMX-API-2001.
  if (status === 401 && !CREDENTIAL_PATHS.some((prefix) => path.startsWith(prefix))) {
    const lost = failure('LMX-AUTH-1003', '→ 401', { path, status });
    sessionLost.notify();
    return lost;
  }
  const code = errorCodeOf(body);
  if (status === 403 && code === 'email_unverified') {
    const unverified = failure('LMX-AUTH-1004', '→ 403 email_unverified', { path, status, code });
    emailUnverified.notify();
    return unverified;
  }
  return failure('LMX-API-2001', `→ ${status}`, { path, status, ...(code ? { code } : {}) });
}

/** One request to the backend through the host: its parsed answer, or a failure of the catalogue. */
export async function req(path: string, { method, headers, body }: ApiRequest = {}): Promise<unknown> {
  const key = await getDemoKey();
  let reply: ApiReply;
  try {
    // The caller's headers are spread last and so replace the defaults of the same name.
    reply = await lumvex().apiFetch(backendOrigin() + path, {
      ...(method ? { method } : {}),
      headers: {
        'content-type': 'application/json',
        ...(key ? { authorization: `Bearer ${key}` } : {}),
        ...headers,
      },
      ...(typeof body === 'string' ? { body } : {}),
    });
  } catch (cause) {
    // This error has no status, because no reply arrived; a refused request comes back as a reply
    // and is handled below.
    throw failure('LMX-API-2002', 'unreachable', { path }, cause);
  }
  if (!reply.ok) throw refusal(path, reply, key !== '');
  // Must precede the parsing, since JSON.parse throws on empty text.
  if (reply.status === 204 || reply.body === '') return undefined;
  try {
    return JSON.parse(reply.body);
  } catch {
    // Keeps the success status, by which serverTrouble tells an unreadable answer from a refusal.
    throw failure('LMX-API-2001', 'returned a non-JSON body', { path, status: reply.status });
  }
}

/** The server would not reserve tokens for the job. */
export const isOutOfTokens = (error: unknown): boolean => isAppError(error) && error.detail?.status === 402;
