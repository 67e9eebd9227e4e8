/*
 * Trims the timeline's cached files, spread over three folders, to one shared cap. Partial files
 * older than ten minutes go first, whatever the cap; younger ones count toward it and can be
 * evicted like the rest. Each step is synchronous, from listing to deleting.
 */
import { lstatSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { readOr } from '../../../shared/general/readOr.ts';
import { getLogger } from '../../logging/logger.ts';
import { listOrNone } from '../../paths/listOrNone.ts';
import { wayTo } from './cacheFolders.ts';
import { type CachedFile, filesToEvict } from './filesToEvict.ts';

const TIMELINE_CACHE_CAP_BYTES = 500 * 2 ** 20;
const PART_ORPHAN_MS = 10 * 60 * 1000;
const FOLDERS = ['sprites', 'waveforms', 'onsets'];

/**
 * Each folder on the way must be a real one. As lstat doesn't follow links, a linked `timeline`
 * folder rules out all three caches.
 */
const isOwnFolder = (userData: string, subPath: string): boolean =>
  wayTo(userData, subPath).every((folder) => readOr(() => lstatSync(folder).isDirectory(), false));

function filesIn(folder: string): CachedFile[] {
  return listOrNone(folder).flatMap((name) => {
    const path = join(folder, name);
    const facts = readOr(() => lstatSync(path), null);
    return facts?.isFile() ? [{ path, size: facts.size, mtimeMs: facts.mtimeMs }] : [];
  });
}

/**
 * Brings the timeline's pictures and sound under their cap; answers the bytes freed. Works in one go, so that no
 * request meets it half-way.
 */
export function sweepTimelineCache(userData: string, cap = TIMELINE_CACHE_CAP_BYTES): number {
  let freed = 0;
  const remove = ({ path, size }: CachedFile): void => {
    try {
      rmSync(path);
      // Reached once the file is gone, so a failed removal adds nothing.
      freed += size;
    } catch {
      // What can't be removed stays.
    }
  };
  const files = FOLDERS.filter((folder) => isOwnFolder(userData, `timeline/${folder}`)).flatMap((folder) =>
    filesIn(join(userData, 'timeline', folder)),
  );
  const isOrphan = ({ path, mtimeMs }: CachedFile) =>
    path.endsWith('.part') && Date.now() - mtimeMs > PART_ORPHAN_MS;
  files.filter(isOrphan).forEach(remove);
  filesToEvict(
    files.filter((file) => !isOrphan(file)),
    cap,
  ).forEach(remove);
  if (freed > 0)
    getLogger('timeline').info('timeline cache swept', { freedMB: Number((freed / 1e6).toFixed(1)) });
  return freed;
}
