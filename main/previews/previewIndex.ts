/*
 * Rebuilds from a folder listing what the cache holds, and picks what goes when it holds too much.
 * The modification times of the files are the lasting record of use: `used` sets them and the next
 * load reads them back, so there is no index file to keep in step. Loading also clears away
 * entries of other formats and old temporary files, then applies the limits before the index is
 * handed out.
 */
import { readdir, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../paths/isMissing.ts';

/** Another format makes older entries go at the first use. */
export const FORMAT = 1;
const STALE_TEMP_MS = 10 * 60_000;

const ENTRY = /^[0-9a-f]{64}(?:\.v(\d+))?\.json$/;
const TEMPORARY = /^[0-9a-f]{64}(?:\.v\d+)?\.json\.[a-z0-9.-]+\.tmp$/;

export interface IndexLimits {
  maxEntries: number;
  maxBytes: number;
}

interface Use {
  bytes: number;
  at: number;
  /** Tells which of two uses in the same millisecond came later. */
  order: number;
}

export interface PreviewIndex {
  has(name: string): boolean;
  used(name: string, bytes: number): Promise<void>;
  forget(name: string): void;
  /** Deletes what was used longest ago until the limits hold, but never the one just written. */
  evict(spared?: string): Promise<void>;
}

const remove = (file: string): Promise<void> => rm(file, { force: true }).catch(() => {});

/** What a cache folder holds and when each entry was last used. `isWhole` is false when it couldn't be listed. */
export async function loadPreviewIndex(
  folder: string,
  { maxEntries, maxBytes }: IndexLimits,
  now: () => number,
): Promise<{ index: PreviewIndex; isWhole: boolean }> {
  const uses = new Map<string, Use>();
  let order = 0;
  const note = (name: string, bytes: number, at: number): void => {
    uses.set(name, { bytes, at, order: ++order });
  };

  let isWhole = true;
  const names = await readdir(folder).catch((error) => {
    // A folder that doesn't exist yet is simply empty, and that index is complete.
    isWhole = isMissing(error);
    return [];
  });
  const found = await Promise.all(
    names.toSorted().map(async (name) => {
      const file = join(folder, name);
      const version = ENTRY.exec(name);
      // A name without a version leaves the group undefined, which differs from "1" as well, so
      // that file goes too.
      if (version && version[1] !== String(FORMAT)) await remove(file);
      else if (version || TEMPORARY.test(name)) {
        const state = await stat(file).catch(() => null);
        if (state && version) return { name, bytes: state.size, at: state.mtimeMs };
        // A younger temporary file may belong to a write that is still running.
        if (state && now() - state.mtimeMs > STALE_TEMP_MS) await remove(file);
      }
      return null;
    }),
  );
  // The results keep the sorted order of the names, so entries with equal times are ranked the
  // same way at each load.
  for (const entry of found) if (entry) note(entry.name, entry.bytes, entry.at);

  const index: PreviewIndex = {
    has: (name) => uses.has(name),
    async used(name, bytes) {
      const at = now();
      note(name, bytes, at);
      // `utimes` takes seconds. If it fails, the use still counts in this run, but the next one
      // sees the older time.
      await utimes(join(folder, name), at / 1000, at / 1000).catch(() => {});
    },
    forget: (name) => void uses.delete(name),
    async evict(spared) {
      let bytes = [...uses.values()].reduce((sum, use) => sum + use.bytes, 0);
      if (uses.size <= maxEntries && bytes <= maxBytes) return;
      const gone: string[] = [];
      const oldestFirst = [...uses].sort(([, a], [, b]) => a.at - b.at || a.order - b.order);
      for (const [name, use] of oldestFirst) {
        // With a limit of 100 bytes and three entries of 40, the sum falls from 120 to 80 after
        // the oldest, and the rest stay.
        if (uses.size <= maxEntries && bytes <= maxBytes) break;
        if (name === spared) continue;
        // Taken off the map before the first await, so an overlapping `evict` neither counts nor
        // picks it again.
        uses.delete(name);
        bytes -= use.bytes;
        gone.push(name);
      }
      await Promise.all(gone.map((name) => remove(join(folder, name))));
    },
  };
  await index.evict();
  return { index, isWhole };
}
