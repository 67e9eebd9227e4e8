import { isRec } from '../../shared/general/typeGuards.ts';
import { sha256 } from '../paths/sha256.ts';

const keyOf = (purpose: string, userId: string): string => sha256(`${purpose}\n${userId}`).slice(0, 32);

/** One-way keys of an account: neither the user's id nor a credential is ever written down. */
export const accountScope = (userId: string): string => keyOf('tessary-preview-account', userId);
export const projectOwner = (userId: string): string => keyOf('tessary-project-owner', userId);
export const credentialId = sha256;

export function userIdFromMe(profile: unknown): string | null {
  const user = isRec(profile) ? profile.user : null;
  const id = isRec(user) ? user.id : null;
  return typeof id === 'string' && id !== '' ? id : null;
}

/** Changes when the user's plan does. */
export function planKeyOf(profile: unknown): string | null {
  if (!isRec(profile) || !isRec(profile.user)) return null;
  const { plan, subscriptionStatus } = profile;
  return `${typeof plan === 'string' ? plan : 'free'}:${
    typeof subscriptionStatus === 'string' ? subscriptionStatus : 'none'
  }`;
}
