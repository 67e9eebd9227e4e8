/*
 * Frees space in multicam work folders in two passes: one for what interrupted work left behind,
 * one that brings the rest under a cap. The second surveys every folder before it deletes, so that
 * it can set aside what is held or protected and work out the room that remains. Holds may change
 * during the awaits, so they are asked for again right before each deletion.
 */
import { readdir, rm } from 'node:fs/promises';
import { basename } from 'node:path';
import { dirStats, evictFile, filesIn, foldersIn } from './cacheFolders.ts';
import { type CachedFile, filesToEvict, totalSize } from './filesToEvict.ts';
import { disposableFiles, isStitchedProxy, isStrayName, MULTICAM_PROTECTED } from './multicamFiles.ts';
import { isTrashName } from './trash.ts';
import { isMulticamWorkdirHeld } from './workdirHolds.ts';

const STRAY_MIN_AGE_MS = 60 * 60 * 1000;
/** The newest episode's camera proxies are worth keeping even when they alone fill the cap. */
const MULTICAM_CACHE_PROXY_HEADROOM = 3;

interface Workdir extends CachedFile {
  held: boolean;
  protected: boolean;
  disposable: CachedFile[];
}

const workdirsIn = async (parents: readonly string[]): Promise<string[]> =>
  (await Promise.all(parents.map(foldersIn))).flat();

const namesIn = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

/**
 * The size has to be read before the folder is gone, and the hold is checked after that slow walk.
 * For a folder inside a work folder, it is the hold on `workdir` that counts.
 */
async function removeFolder(path: string, workdir = path): Promise<number> {
  const { size } = await dirStats(path);
  if (isMulticamWorkdirHeld(workdir)) return 0;
  return rm(path, { recursive: true }).then(
    () => size,
    () => 0,
  );
}

/** Removes what interrupted passes left behind: scratch moved aside, and partial files that have long been quiet. */
export async function sweepStrayMulticamFiles(parents: readonly string[]): Promise<number> {
  let freed = 0;
  for (const workdir of await workdirsIn(parents)) {
    const isHeld = () => isMulticamWorkdirHeld(workdir);
    if (isHeld()) continue;
    for (const folder of await foldersIn(workdir)) {
      if (isTrashName(basename(folder))) freed += await removeFolder(folder, workdir);
    }
    const isQuiet = ({ mtimeMs }: { mtimeMs: number }) => Date.now() - mtimeMs >= STRAY_MIN_AGE_MS;
    const files = await filesIn(workdir);
    const strays = files.filter(({ path }) => isStrayName(basename(path)));
    // Measured after the trash folders are gone, so that their fresh files don't make the folder
    // look busy. One recent file at any depth spares all strays here.
    const mayGo = strays.length > 0 && isQuiet(await dirStats(workdir));
    for (const file of files) {
      const isTrash = isTrashName(basename(file.path));
      if (isTrash || (mayGo && strays.includes(file) && isQuiet(file)))
        freed += await evictFile(file.path, isHeld);
    }
  }
  return freed;
}

async function survey(path: string): Promise<Workdir> {
  const [names, stats, disposable] = await Promise.all([
    namesIn(path),
    dirStats(path),
    disposableFiles(path),
  ]);
  // A held folder is never marked protected as well: it is in neither `whole` nor `loose`, and
  // just takes up room in `pinned`.
  const held = isMulticamWorkdirHeld(path);
  return {
    path,
    ...stats,
    held,
    protected: !held && names.some((name) => MULTICAM_PROTECTED.has(name)),
    disposable,
  };
}

/** Brings the work folders under their cap: whole folders first, then what can be made again of the user's work. */
export async function sweepMulticamCache(parents: readonly string[], baseCap: number): Promise<number> {
  const workdirs: Workdir[] = [];
  for (const path of await workdirsIn(parents)) workdirs.push(await survey(path));
  const newest = workdirs.reduce<Workdir | null>(
    (best, workdir) => (best && best.mtimeMs >= workdir.mtimeMs ? best : workdir),
    null,
  );
  const kept = newest?.protected ? newest.disposable.filter(isStitchedProxy) : [];
  // Two kept proxies of 100 bytes raise a cap of 100 to 600.
  const cap = Math.max(baseCap, MULTICAM_CACHE_PROXY_HEADROOM * totalSize(kept));

  let freed = 0;
  const whole = workdirs.filter((workdir) => !workdir.held && !workdir.protected);
  for (const { path } of filesToEvict(whole, cap)) freed += await removeFolder(path);

  const loose = workdirs
    .filter((workdir) => workdir.protected)
    .flatMap((workdir) =>
      workdir.disposable
        .filter((file) => !kept.includes(file))
        .map((file) => ({ ...file, workdir: workdir.path })),
    );
  // What this sweep can't free, kept proxies included. With 100 bytes held and 200 protected, of
  // which 100 are loose, 200 are pinned; a cap of 150 then leaves no room and the loose file goes.
  const pinned =
    totalSize(workdirs.filter((workdir) => workdir.held || workdir.protected)) - totalSize(loose);
  for (const { path, workdir } of filesToEvict(loose, Math.max(0, cap - pinned))) {
    freed += await evictFile(path, () => isMulticamWorkdirHeld(workdir));
  }
  return freed;
}
