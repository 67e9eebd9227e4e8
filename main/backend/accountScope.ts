/*
 * Turns the credential in use into one-way keys of its user. Lookups are remembered under the
 * credential's hash, and the owner key also goes to `owners`, which steps in when the backend is
 * slow or fails. The credential is read afresh on each call, so a change of user needs no reset
 * here.
 */
import { bounded } from '../../shared/general/bounded.ts';
import { BoundedMap } from '../../shared/general/boundedMap.ts';
import { accountScope, credentialId, projectOwner } from './accountKeys.ts';
import type { OwnerCache } from './ownerCache.ts';

const ACCOUNT_MEMO_MAX = 8;
const FAILED_LOOKUP_TTL_MS = 30_000;
const OWNER_LOOKUP_WAIT_MS = 250;

interface AccountKeys {
  scope: string;
  owner: string;
}

export interface AccountSession extends AccountKeys {
  credentialId: string;
}

export interface AccountScope {
  /** Whose credential this is now; null when nobody is known or the user changed meanwhile. */
  current(): Promise<AccountSession | null>;
  isCurrent(session: AccountSession): Promise<boolean>;
  /** Who owns projects saved now; answers soon, also with a slow backend. */
  owner(): Promise<string | null>;
}

interface Lookup {
  answer: Promise<AccountKeys | null>;
  /** A failed lookup is not repeated before this time, told by a clock that nobody sets back. */
  failedUntil: number | null;
}

export function createAccountScope({
  credential,
  userIdOf,
  owners,
}: {
  credential: () => Promise<string>;
  userIdOf: (credential: string) => Promise<string | null>;
  owners: OwnerCache;
}): AccountScope {
  const memo = new BoundedMap<string, Lookup>(ACCOUNT_MEMO_MAX);
  // A credential that cannot be read counts as none.
  const readCredential = (): Promise<string> => credential().catch(() => '');

  const start = (id: string, value: string): Lookup => {
    const ask = async (): Promise<AccountKeys | null> => {
      const userId = await userIdOf(value).catch(() => null);
      if (!userId) {
        lookup.failedUntil = performance.now() + FAILED_LOOKUP_TTL_MS;
        return null;
      }
      const keys = { scope: accountScope(userId), owner: projectOwner(userId) };
      owners.set(id, keys.owner);
      return keys;
    };
    // The object must exist before `ask` finishes, because a failure is noted on it.
    const lookup: Lookup = { answer: Promise.resolve(null), failedUntil: null };
    lookup.answer = ask();
    return lookup;
  };

  const lookUp = (id: string, value: string): Promise<AccountKeys | null> => {
    const known = memo.get(id);
    // `failedUntil` is null while a lookup runs and after it succeeded, so callers at the same
    // time share one request. After a failure they get its null until the time is up.
    if (known && (known.failedUntil === null || performance.now() < known.failedUntil)) return known.answer;
    const lookup = start(id, value);
    memo.set(id, lookup);
    return lookup.answer;
  };

  const current = async (): Promise<AccountSession | null> => {
    const value = await readCredential();
    if (!value) return null;
    const id = credentialId(value);
    const keys = await lookUp(id, value);
    // The user may have changed while the lookup ran; its keys would then belong to somebody else.
    if (!keys || credentialId(await readCredential()) !== id) return null;
    return { ...keys, credentialId: id };
  };

  const storedOwner = async (): Promise<string | null> => {
    const value = await readCredential();
    return value ? owners.get(credentialId(value)) : null;
  };

  return {
    current,
    async isCurrent(session) {
      const value = await readCredential();
      return value !== '' && credentialId(value) === session.credentialId;
    },
    async owner() {
      const value = await readCredential();
      if (!value) return null;
      // A late lookup is not cancelled and can still fill the memo and `owners`. With nothing
      // stored, the code below waits for it to the end.
      if ((await bounded(lookUp(credentialId(value), value), OWNER_LOOKUP_WAIT_MS, 'late')) === 'late') {
        const stored = await storedOwner();
        if (stored) return stored;
      }
      // Reached with null keys after a failed lookup too, where the owner stored for this
      // credential still serves.
      return (await current())?.owner ?? (await storedOwner());
    },
  };
}
