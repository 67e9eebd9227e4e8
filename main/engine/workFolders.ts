import { createHash } from 'node:crypto';
import {
  lstatSync,
  mkdirSync,
  mkdtempSync,
  renameSync,
  statfsSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { readdir, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Logger } from '../logging/logger.ts';

export const WORK_FOLDER_PREFIX = 'lumvex-';
export const CLIPS_FOLDER_PREFIX = `${WORK_FOLDER_PREFIX}clips-`;
const MIN_FREE_BYTES = 2 * 2 ** 30;
const STALE_MS = 24 * 60 * 60 * 1000;
/** Names the host whose run wrote the folder's job file, so that a later start can tell a dead run's. */
export const OWNER_FILE = '.host';

/** The external volume a source lies on, or null for the computer's own disk. */
export const externalVolume = (sourcePath: string): string | null =>
  /^\/Volumes\/[^/]+(?=\/|$)/.exec(sourcePath)?.[0] ?? null;

/** Null when the volume doesn't tell; 0 is a full one. */
export function freeBytes(folder: string): number | null {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize;
  } catch {
    return null;
  }
}

/** A cache folder beside the source when its external volume has room, else under the internal root. */
export function resolveCacheDir(sourcePath: string, internalRoot: string, subPath: string): string {
  const volume = externalVolume(sourcePath);
  if (volume) {
    const external = join(volume, '.lumvex-cache', subPath);
    try {
      mkdirSync(external, { recursive: true });
      if ((freeBytes(external) ?? 0) >= MIN_FREE_BYTES) return external;
    } catch {
      // A volume that can't be written to gives way to the internal root.
    }
  }
  const internal = join(internalRoot, subPath);
  mkdirSync(internal, { recursive: true });
  return internal;
}

export const shortHash = (text: string): string => createHash('sha1').update(text).digest('hex').slice(0, 16);

/** The same unchanged source always gets the same folder. */
export function clipsWorkdirFor(inputPath: string, root = tmpdir()): string {
  let version = '';
  try {
    const { size, mtimeMs } = statSync(inputPath);
    version = `:${size}:${mtimeMs}`;
  } catch {
    // A source that can't be examined is known by its path alone.
  }
  return join(root, CLIPS_FOLDER_PREFIX + shortHash(inputPath + version));
}

/** False for a link, and for a folder into which another user could have put files or could look. */
function isPrivateFolder(folder: string): boolean {
  const stats = lstatSync(folder);
  if (!process.getuid) return stats.isDirectory();
  return stats.isDirectory() && stats.uid === process.getuid() && (stats.mode & 0o077) === 0;
}

/** The wanted folder when it is new or ours alone, else a fresh one beside it: anybody can guess its name. */
export function privateFolder(wanted: string): string {
  try {
    mkdirSync(wanted, { recursive: true, mode: 0o700 });
    if (isPrivateFolder(wanted)) return wanted;
  } catch {
    // Something else stands under that name.
  }
  return mkdtempSync(`${wanted}-`);
}

/** Marks a folder as in use by this host, also when it is old and reused. */
export function claimWorkFolder(folder: string): void {
  writeFileSync(join(folder, OWNER_FILE), String(process.pid));
  const now = new Date();
  utimesSync(folder, now, now);
}

/** Where engines keep what they made of a file, for the next export with another look. */
export const restyleCacheDir = (userData: string): string => join(userData, 'restyle');

const sweepRoot = (env: NodeJS.ProcessEnv = process.env): string => env.LUMVEX_WORKDIR_SWEEP_ROOT || tmpdir();

export async function engineFolders(root: string): Promise<string[]> {
  try {
    const entries = await readdir(root, { withFileTypes: true });
    return entries
      .filter((entry) => entry.isDirectory() && entry.name.startsWith(WORK_FOLDER_PREFIX))
      .map((entry) => join(root, entry.name));
  } catch {
    return [];
  }
}

export async function sweepEngineWorkdirs(root: string, ageMs = STALE_MS): Promise<number> {
  let removed = 0;
  const isStale = ({ mtimeMs }: { mtimeMs: number }) => mtimeMs <= Date.now() - ageMs;
  for (const folder of await engineFolders(root)) {
    try {
      // Checked again and renamed without an await in between, so that no run can claim the folder meanwhile.
      if (!isStale(await stat(folder)) || !isStale(statSync(folder))) continue;
      const leaving = `${folder}.stale`;
      renameSync(folder, leaving);
      await rm(leaving, { recursive: true });
      removed++;
    } catch {
      // What can't be examined or removed stays.
    }
  }
  return removed;
}

/** Sweeps on the first call of a launch; every call answers the same promise. */
export function createLaunchSweep(root = sweepRoot()): (log: Logger) => Promise<number> {
  let sweep: Promise<number> | null = null;
  return (log) => {
    sweep ??= sweepEngineWorkdirs(root).then(
      (count) => {
        if (count > 0) log.info('reclaimed stale engine workdirs', { count });
        return count;
      },
      (error) => {
        log.warn(`engine workdir sweep failed: ${error}`);
        return 0;
      },
    );
    return sweep;
  };
}
