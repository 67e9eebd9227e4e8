import { type ResendOutcome, resendOutcome } from '../../lib/account/verification.ts';
import { api } from '../../lib/api/api.ts';
import { useAuth } from './useAuth.ts';

/** Never fails. The profile is read again: a verified address turns the notice off. */
export async function resendVerificationEmail(
  email: string,
  send: (email: string) => Promise<unknown> = api.resendVerification,
): Promise<ResendOutcome> {
  const outcome = await send(email).then((): ResendOutcome => 'sent', resendOutcome);
  await useAuth.getState().refresh();
  return outcome;
}
