import { isRec } from '../../shared/general/typeGuards.ts';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';

const OWNER_CACHE_MAX = 8;

export interface OwnerCache {
  get(credentialId: string): string | null;
  set(credentialId: string, owner: string): void;
}

/** The last owners by credential, so that projects can be stamped while the backend is out of reach. */
export function createOwnerCache(file: string): OwnerCache {
  const read = (): Map<string, string> => {
    const stored = readJson(file);
    const entries = isRec(stored) ? Object.entries(stored) : [];
    return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
  };
  return {
    get: (id) => read().get(id) ?? null,
    set(id, owner) {
      const owners = read();
      owners.delete(id);
      owners.set(id, owner);
      try {
        writeFileAtomic(file, JSON.stringify(Object.fromEntries([...owners].slice(-OWNER_CACHE_MAX))));
      } catch {
        // The owner is looked up again next time.
      }
    },
  };
}
