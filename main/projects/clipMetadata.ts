import { existsSync, readFileSync } from 'node:fs';
import { isRec } from '../../shared/general/typeGuards.ts';
import type { ClipMetadata } from '../../shared/records/clipsProject.ts';
import { VIDEO_EXT } from '../paths/extensions.ts';
import { createTakenTest, numberedPath } from '../paths/freeVideoPath.ts';
import { isExistingFile } from '../paths/guards.ts';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';

/** The video's path with ".json" for its extension. */
export const metadataPathFor = (videoPath: string): string =>
  `${videoPath.replace(/(?<=[^/\\])\.[^./\\]*$/, '')}.json`;

/** False for somebody else's file of that name, which must not be overwritten. */
export function ownsMetadataFile(path: string): boolean {
  try {
    const { version, sourceStartSec } = JSON.parse(readFileSync(path, 'utf8')) as Partial<ClipMetadata>;
    return version === 1 && typeof sourceStartSec === 'number';
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'ENOENT';
  }
}

/** Writes what is known of an exported clip beside its video; answers the file's path, or null. */
export function writeClipMetadata(videoPath: string, metadata: unknown): string | null {
  if (!VIDEO_EXT.test(videoPath) || !isExistingFile(videoPath)) return null;
  const path = metadataPathFor(videoPath);
  try {
    writeFileAtomic(path, JSON.stringify(metadata, null, 2));
    return path;
  } catch {
    return null;
  }
}

/** In a folder that can't be read no name is ever free. The export then tells what is wrong. */
const MOST_NAMESAKES = 1000;
const IDENTITY = ['source', 'sourceStartSec', 'sourceEndSec'] as const;

/**
 * The path itself when it is free or holds an earlier export of the same clip, else the first such "<stem> (n)".
 * `taken`: what others will write.
 */
export function freeClipPath(
  videoPath: string,
  clip: Record<string, unknown>,
  taken: Iterable<string> = [],
): string {
  const isTaken = createTakenTest(taken);
  for (let n = 1; n < MOST_NAMESAKES; n++) {
    const path = numberedPath(videoPath, n);
    if (isTaken(path)) continue;
    const stored = readJson(metadataPathFor(path));
    if (isRec(stored) && IDENTITY.every((field) => stored[field] === clip[field])) return path;
    if (!existsSync(path) && ownsMetadataFile(metadataPathFor(path))) return path;
  }
  return videoPath;
}
