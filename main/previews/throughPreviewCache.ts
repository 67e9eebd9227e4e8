import { bounded } from '../../shared/general/bounded.ts';
import { isPreviewRefusal, type PreviewAnswer, type PreviewRefusal } from '../../shared/records/preview.ts';
import type { PreviewCache } from './previewCache.ts';
import type { RefusalMemory } from './refusals.ts';

const RECHECK_BOUND_MS = 3_000;

interface AccountGuard {
  /** Null: nobody is known, so nothing is remembered. */
  account: string | null;
  refusals: RefusalMemory;
  /** Reads the account's plan anew. */
  recheck: () => Promise<unknown>;
  /** Whether the requesting account is still signed in. */
  isCurrent: () => Promise<boolean>;
}

interface CachedPreview {
  cache: PreviewCache;
  key: string | null;
  fetch: () => Promise<PreviewAnswer | PreviewRefusal | null>;
  onHit: () => void;
  guard: AccountGuard;
}

/** The cached answer, else a new one; nothing when another account has signed in since. */
export async function throughPreviewCache({
  cache,
  key,
  fetch,
  onHit,
  guard,
}: CachedPreview): Promise<PreviewAnswer | PreviewRefusal | null> {
  const { account, refusals, recheck } = guard;
  const isCurrent = (): Promise<boolean> => guard.isCurrent().catch(() => false);
  if (!(await isCurrent())) return null;

  const hit = key && (await cache.get(key));
  if (hit) {
    if (!(await isCurrent())) return null;
    onHit();
    return hit;
  }

  if (account && refusals.standing(account)) {
    await bounded(
      recheck().catch(() => {}),
      RECHECK_BOUND_MS,
      null,
    );
    const refusal = refusals.standing(account);
    if (refusal) return (await isCurrent()) ? refusal : null;
  }

  const answer = await fetch();
  if (!(await isCurrent())) return null;
  if (isPreviewRefusal(answer)) {
    if (account) refusals.remember(account, answer);
  } else if (key && answer) await cache.put(key, answer);
  return answer;
}
