import { hostExtras } from '../../../bridge/client.ts';
import { createChanges } from '../../../shared/general/changes.ts';

const known = new Map<string, string>();

/** Tells the path of a file whose place another has taken to whoever shows it or keeps something about it. */
export const replacedFiles = createChanges<[path: string]>();

/**
 * Changes whenever another file takes this one's place; null when it was never told. A file on a drive that sleeps counts
 * as the same: else its pictures would go, and the stage would say that the video isn't where it was.
 */
export async function fileVersionOf(path: string): Promise<string | null> {
  try {
    const version = await hostExtras().fileVersion(path);
    const before = known.get(path);
    if (version !== null) known.set(path, version);
    if (version !== null && before !== undefined && before !== version) replacedFiles.notify(path);
  } catch {
    // The host has ended.
  }
  return known.get(path) ?? null;
}
