import { existsSync } from 'node:fs';
import { VIDEO_EXT } from './extensions.ts';

/** "<stem> (n)", and the path itself for 1. */
export const numberedPath = (videoPath: string, n: number): string =>
  n === 1 ? videoPath : videoPath.replace(VIDEO_EXT, ` (${n})$&`);

/** The path itself while nothing lies there, else the first such "<stem> (n)". `taken`: what others will write. */
export function freeVideoPath(videoPath: string, taken: readonly string[]): string {
  // Most disks take "A.mp4" and "a.mp4" for one file.
  const spokenFor = new Set(taken.map((path) => path.toLowerCase()));
  for (let n = 1; ; n++) {
    const path = numberedPath(videoPath, n);
    if (!existsSync(path) && !spokenFor.has(path.toLowerCase())) return path;
  }
}
