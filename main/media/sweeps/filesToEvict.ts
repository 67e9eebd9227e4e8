/**
 * Picks which files a cache must give up to fit its cap; it deletes nothing itself.
 */
export interface CachedFile {
  path: string;
  size: number;
  mtimeMs: number;
}

export const totalSize = (files: readonly { size: number }[]): number =>
  files.reduce((sum, { size }) => sum + size, 0);

const byAge = (a: CachedFile, b: CachedFile): number =>
  a.mtimeMs - b.mtimeMs || (a.path < b.path ? -1 : a.path > b.path ? 1 : 0);

/** What has to go, oldest first, until the rest fits the cap. */
export function filesToEvict<File extends CachedFile>(files: readonly File[], cap: number): File[] {
  let left = totalSize(files);
  if (left <= cap) return [];
  return [...files].sort(byAge).filter(({ size }) => {
    // Runs in sorted order: sizes 40, 40 and 40 with cap 100 lose just the first, leaving 80.
    if (left <= cap) return false;
    left -= size;
    return true;
  });
}
