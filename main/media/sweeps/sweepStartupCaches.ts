/*
 * Runs the cache sweeps one after another, shortly after the start: proxies, then multicam work
 * folders, then restyle files. Each has its own cap, and the freed bytes are added up for the log.
 * Multicam strays go before the multicam cap is applied, so that they don't push out folders that
 * could stay. An error that gets through ends the whole run with the answer 0.
 */
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { restyleCacheDir } from '../../engine/workFolders.ts';
import { getLogger } from '../../logging/logger.ts';
import { removeLeftOvers } from '../../paths/removeLeftOvers.ts';
import { PROXY_SUB_PATH } from '../proxy/proxies.ts';
import { cacheFolders, filesIn, ownFolder, sweepFileCache } from './cacheFolders.ts';
import { sweepMulticamCache, sweepStrayMulticamFiles } from './sweepMulticam.ts';

const GIB = 2 ** 30;
const PROXY_CACHE_CAP_BYTES = 3 * GIB;
const MULTICAM_CACHE_CAP_BYTES = 2 * GIB;
const RESTYLE_CACHE_CAP_BYTES = 2 * GIB;
const PINNED_PROJECTS = 3;
const STARTUP_SWEEP_DELAY_MS = 2_000;

interface CacheCaps {
  proxies: number;
  multicam: number;
  restyle: number;
}

const CACHE_CAPS: CacheCaps = {
  proxies: PROXY_CACHE_CAP_BYTES,
  multicam: MULTICAM_CACHE_CAP_BYTES,
  restyle: RESTYLE_CACHE_CAP_BYTES,
};

/** The proxies of the recordings worked on last. */
async function activeProxyPaths(userData: string): Promise<Set<string>> {
  // The places are given out by the age of the record before any is read: one that is broken or
  // names no proxy still uses up its place.
  const records = (await filesIn(join(userData, 'clips-projects')))
    .filter(({ path }) => path.endsWith('.json'))
    .sort((a, b) => b.mtimeMs - a.mtimeMs)
    .slice(0, PINNED_PROJECTS);
  const paths = await Promise.all(
    records.map(async ({ path }) => {
      try {
        return (JSON.parse(await readFile(path, 'utf8')) as { proxyPath?: unknown }).proxyPath;
      } catch {
        return null;
      }
    }),
  );
  return new Set(paths.filter((path): path is string => typeof path === 'string' && path !== ''));
}

/** Brings the caches of derived media under their caps; answers the bytes freed. Never fails. */
export async function sweepStartupCaches(
  userData: string,
  volumesRoot = '/Volumes',
  caps = CACHE_CAPS,
): Promise<number> {
  const folders = (subPath: string) => cacheFolders(userData, volumesRoot, subPath);
  try {
    for (const folder of [userData, join(userData, 'clips-projects')]) await removeLeftOvers(folder);
    const pinned = await activeProxyPaths(userData);
    // Pinned proxies are left out of the count as well, so the others may fill the whole cap
    // beside them.
    let freed = await sweepFileCache(await folders(PROXY_SUB_PATH), caps.proxies, pinned);
    const workdirs = await folders('multicam');
    freed += await sweepStrayMulticamFiles(workdirs);
    freed += await sweepMulticamCache(workdirs, caps.multicam);
    // Looks below the user-data folder alone, not on the volumes.
    const restyle = await ownFolder(userData, basename(restyleCacheDir(userData)));
    return freed + (await sweepFileCache(restyle, caps.restyle));
  } catch {
    return 0;
  }
}

/** Sweeps once the window had time to open; a host that ends before needs no sweep. */
export function scheduleStartupSweep(userData: string): void {
  const timer = setTimeout(async () => {
    const freed = await sweepStartupCaches(userData);
    if (freed > 0) getLogger('main').info(`cache sweep reclaimed ${Math.round(freed / 1e6)} MB`);
  }, STARTUP_SWEEP_DELAY_MS);
  // A pending timer would otherwise keep Node's event loop running until the sweep.
  timer.unref();
}
