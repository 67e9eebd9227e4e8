import { existsSync } from 'node:fs';
import { VIDEO_EXT } from './extensions.ts';

/** "<stem> (n)", and the path itself for 1. */
export const numberedPath = (videoPath: string, n: number): string =>
  n === 1 ? videoPath : videoPath.replace(VIDEO_EXT, ` (${n})$&`);

/** Tells the files that others will write. Most disks take "A.mp4" and "a.mp4" for one. */
export function createTakenTest(taken: Iterable<string>): (path: string) => boolean {
  const known = new Set([...taken].map((path) => path.toLowerCase()));
  return (path) => known.has(path.toLowerCase());
}

/** The path itself while nothing lies there, else the first such "<stem> (n)". `taken`: what others will write. */
export function freeVideoPath(videoPath: string, taken: readonly string[]): string {
  const isTaken = createTakenTest(taken);
  for (let n = 1; ; n++) {
    const path = numberedPath(videoPath, n);
    if (!existsSync(path) && !isTaken(path)) return path;
  }
}
