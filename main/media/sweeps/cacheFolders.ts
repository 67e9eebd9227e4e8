import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type CachedFile, filesToEvict } from './filesToEvict.ts';

/** A folder and each folder on the way to it from a root. */
export const wayTo = (root: string, subPath: string): string[] =>
  subPath.split('/').map((_, index, parts) => join(root, ...parts.slice(0, index + 1)));

const isFolder = (path: string): Promise<boolean> =>
  lstat(path).then(
    (facts) => facts.isDirectory(),
    () => false,
  );

/** The cache folder below a root; none when it is missing or lies behind a link: what is there is the user's own. */
export async function ownFolder(root: string, subPath: string): Promise<string[]> {
  const way = wayTo(root, subPath);
  for (const folder of way) if (!(await isFolder(folder))) return [];
  return way.slice(-1);
}

/** One cache's folders: under the user-data folder and on every external volume. */
export async function cacheFolders(
  userData: string,
  volumesRoot: string,
  subPath: string,
): Promise<string[]> {
  const volumes = await readdir(volumesRoot).catch(() => []);
  const folders = await Promise.all([
    ownFolder(userData, subPath),
    ...volumes.map((volume) => ownFolder(volumesRoot, `${volume}/.lumvex-cache/${subPath}`)),
  ]);
  return folders.flat();
}

/** The regular files directly in a folder. */
export async function filesIn(folder: string): Promise<CachedFile[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const files = await Promise.all(
    entries
      .filter((entry) => entry.isFile())
      .map(async ({ name }): Promise<CachedFile | null> => {
        const path = join(folder, name);
        const facts = await lstat(path).catch(() => null);
        return facts && { path, size: facts.size, mtimeMs: facts.mtimeMs };
      }),
  );
  return files.filter((file) => file !== null);
}

/** The folders directly in a folder; links are none. */
export async function foldersIn(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return entries.filter((entry) => entry.isDirectory()).map(({ name }) => join(folder, name));
}

/** Size and newest time of everything below a folder. */
export async function dirStats(folder: string): Promise<{ size: number; mtimeMs: number }> {
  const parts = await Promise.all([
    filesIn(folder),
    ...(await foldersIn(folder)).map(async (inner) => [await dirStats(inner)]),
  ]);
  return parts
    .flat()
    .reduce((sum, part) => ({ size: sum.size + part.size, mtimeMs: Math.max(sum.mtimeMs, part.mtimeMs) }), {
      size: 0,
      mtimeMs: 0,
    });
}

/** Deletes a file unless it has to be spared by now; answers the bytes freed. */
export async function evictFile(path: string, isSpared = () => false): Promise<number> {
  try {
    const { size } = await lstat(path);
    if (isSpared()) return 0;
    await rm(path);
    return size;
  } catch {
    return 0;
  }
}

/** Brings the files directly in some folders under one cap. */
export async function sweepFileCache(
  folders: readonly string[],
  cap: number,
  pinned: ReadonlySet<string> = new Set(),
): Promise<number> {
  const files = (await Promise.all(folders.map(filesIn))).flat().filter(({ path }) => !pinned.has(path));
  let freed = 0;
  for (const { path } of filesToEvict(files, cap)) freed += await evictFile(path);
  return freed;
}
