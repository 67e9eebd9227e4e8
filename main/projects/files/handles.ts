import { randomBytes } from 'node:crypto';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import type { HeldPlan } from '../../multicam/seeding/heldPlan.ts';
import type { MediaFacts } from './mediaStats.ts';
import type { FileStamp } from './otherVersion.ts';

/** What the host knows of a project file that the page has open. */
export interface HandleEntry {
  path: string;
  mode: ProjectMode;
  /** Written as the file's owner when the signed-in account can't be learned in time. */
  owner: string | null;
  /** Only this account's work may be written to the file. */
  account: string | null;
  /** By media id: the facts last written or read. */
  known: Map<string, MediaFacts>;
  /** The file as it was last read or written here; null before it is first saved. */
  stamp: FileStamp | null;
  /** The Multi-cam analysis that the file came with. */
  plan?: HeldPlan;
}

/** The page never holds a project's path, only a handle that was issued for it. */
export function createHandles() {
  const entries = new Map<string, HandleEntry>();
  const revoked = new Set<string>();
  return {
    get: (handle: string): HandleEntry | undefined => entries.get(handle),
    /** The oldest first. */
    all: (): HandleEntry[] => [...entries.values()],
    isRevoked: (handle: string): boolean => revoked.has(handle),
    /** Earlier handles of the path are taken back, so that two autosaves never write different work to one file. */
    issue(entry: HandleEntry, { opening }: { opening: boolean }): string {
      for (const [handle, { path, mode }] of entries) {
        // An open can still be cancelled, and the mode then goes on with the handle that it had.
        if (path !== entry.path || (opening && mode === entry.mode)) continue;
        entries.delete(handle);
        revoked.add(handle);
      }
      const handle = randomBytes(16).toString('hex');
      entries.set(handle, entry);
      return handle;
    },
  };
}
