import { BoundedMap } from '../../shared/general/boundedMap.ts';
import { parseJson } from '../../shared/general/parseJson.ts';
import { isRec, isStr } from '../../shared/general/typeGuards.ts';
import type { PreviewRefusal } from '../../shared/records/preview.ts';
import { accountScope, planKeyOf, userIdFromMe } from '../backend/accountKeys.ts';

const MAX_REFUSAL_BODY = 16_384;
const MAX_HELD_REFUSAL_MS = 32 * 86_400_000;
const MAX_PLANS = 64;

const readMoment = (value: unknown): string | null => {
  const at = isStr(value) ? Date.parse(value) : Number.NaN;
  return Number.isNaN(at) ? null : new Date(at).toISOString();
};

/** What the service says when it won't hear a preview; null for any other failure. */
export function previewRefusalFrom(status: number, body: string): PreviewRefusal | null {
  if ((status !== 403 && status !== 429) || body.length > MAX_REFUSAL_BODY) return null;
  const answer = parseJson(body);
  if (!isRec(answer)) return null;
  const { code, resetsAt, scope } = answer;
  if (status === 403) return code === 'email_unverified' ? { code } : null;
  if (code !== 'preview_budget') return null;
  return { code, resetsAt: readMoment(resetsAt), ...((scope === 'day' || scope === 'month') && { scope }) };
}

/** Which accounts have used up their previews, so that nothing is sent only to be refused again. */
export interface RefusalMemory {
  standing(account: string): PreviewRefusal | null;
  remember(account: string, refusal: PreviewRefusal): void;
  /** The account's plan as just read; a new plan or a new sign-in may have brought a new budget. */
  seen(account: string, planKey: string, signedIn: boolean): void;
}

interface Held {
  refusal: PreviewRefusal;
  until: number;
  planKey: string | null;
}

export function createRefusalMemory(now = Date.now): RefusalMemory {
  const held = new Map<string, Held>();
  const plans = new BoundedMap<string, string>(MAX_PLANS);
  return {
    standing(account) {
      const hold = held.get(account);
      if (hold && now() < hold.until) return hold.refusal;
      held.delete(account);
      return null;
    },
    remember(account, refusal) {
      if (refusal.code !== 'preview_budget' || !refusal.resetsAt) return;
      const resetsAt = Date.parse(refusal.resetsAt);
      if (!(resetsAt > now())) return;
      const until = Math.min(resetsAt, now() + MAX_HELD_REFUSAL_MS);
      held.set(account, { refusal, until, planKey: plans.get(account) ?? null });
    },
    seen(account, planKey, signedIn) {
      plans.set(account, planKey);
      const hold = held.get(account);
      if (!hold) return;
      if (signedIn || (hold.planKey !== null && hold.planKey !== planKey)) held.delete(account);
      else hold.planKey = planKey;
    },
  };
}

/** Tells the memory whose plan a profile shows, and answers who that is. */
export function noteAccountMe(memory: RefusalMemory, profile: unknown, signedIn: boolean): string | null {
  const userId = userIdFromMe(profile);
  const planKey = planKeyOf(profile);
  if (!userId || !planKey) return null;
  memory.seen(accountScope(userId), planKey, signedIn);
  return userId;
}
