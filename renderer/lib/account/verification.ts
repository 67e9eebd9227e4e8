import { DEMO_USER_EMAIL } from '../../../shared/account/demoUser.ts';
import { isAppError } from '../../../shared/errors/appError.ts';

export const VERIFY_BANNER_TEXT = 'Verify your email to turn on caption previews and exports';
export const VERIFY_SHOP_TEXT = 'Verify your email to get your free tokens and use caption previews.';
export const RESEND_LABEL = 'Resend email';
const RESEND_SENT = 'Sent — check your inbox';
const RESEND_LIMITED = 'Too many emails requested. Try again in a while.';
const RESEND_FAILED = "Couldn't send the email. Try again.";
/** How long a sent message gets to arrive before another is offered. */
export const RESEND_AGAIN_MS = 30_000;

export type ResendOutcome = 'sent' | 'verified' | 'limited' | 'failed';

/** The last press of a banner's button. */
export interface ResendPress {
  userId: string;
  outcome: ResendOutcome;
  /** Milliseconds, when the outcome arrived. */
  at: number;
}

export const showsVerifyBanner = (user: { email: string } | null, canUseAi: boolean): boolean =>
  user !== null && !canUseAi && user.email !== DEMO_USER_EMAIL;

export function resendOutcome(error: unknown): ResendOutcome {
  const detail = isAppError(error) ? error.detail : undefined;
  if (detail?.code === 'EMAIL_ALREADY_VERIFIED') return 'verified';
  return detail?.status === 429 ? 'limited' : 'failed';
}

/** A new user, or a verified one, starts without the note of an earlier press. */
export const keepPress = (
  press: ResendPress | null,
  shows: boolean,
  userId: string | undefined,
): ResendPress | null => (shows && press?.userId === userId ? press : null);

const resendNote = (outcome: ResendOutcome): string | null =>
  ({ sent: RESEND_SENT, limited: RESEND_LIMITED, failed: RESEND_FAILED, verified: null })[outcome];

export function resendView(press: ResendPress | null, now: number): { note: string | null; button: boolean } {
  const isFresh = press?.outcome === 'sent' && now - press.at < RESEND_AGAIN_MS;
  if (!press || (press.outcome === 'sent' && !isFresh)) return { note: null, button: true };
  return { note: resendNote(press.outcome), button: !isFresh };
}
