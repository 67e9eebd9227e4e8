import { isAppError } from '../../../shared/errors/appError.ts';
import { ERROR_CODES } from '../../../shared/errors/catalogue.ts';

export const SERVER_SLOW = 'The server is taking too long to answer.';

/** What to tell somebody whose tries to enter a password were too many; null for any other failure. */
export const triesUsedUp = (error: unknown): string | null =>
  isAppError(error) && error.detail?.status === 429
    ? 'Too many tries. Wait ten minutes, then try again.'
    : null;

/** Describes a server outage in one sentence; null when the server was up and merely refused the request. */
export function serverTrouble(error: unknown): string | null {
  if (!isAppError(error)) return null;
  if (error.code === 'LMX-API-2002')
    // The host names the code itself only when its time limit ran out.
    return String(error.cause).includes(error.code) ? SERVER_SLOW : ERROR_CODES[error.code].message;
  const status = Number(error.detail?.status ?? 200);
  if (status >= 500) return `The server has a problem (error ${status}).`;
  return status < 300 ? "The server's answer couldn't be read." : null;
}
