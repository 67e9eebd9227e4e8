import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { copyFile, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { CLIPS_FOLDER_PREFIX, restyleCacheDir, shortHash } from './workFolders.ts';

const keptAs = (userData: string, jobId: string): string =>
  join(restyleCacheDir(userData), `result-of-${shortHash(jobId)}.json`);

/**
 * Before the search is charged: whoever asked for it may be gone when its result is read, and the temporary folder
 * emptied.
 */
export function keepSearchResult(userData: string, jobId: string, file: string): void {
  mkdirSync(restyleCacheDir(userData), { recursive: true });
  writeFileAtomic(keptAs(userData, jobId), readFileSync(file));
}

/**
 * What a finished search found, also in an earlier start, where the page may read it; null when it is gone. Fails where
 * the disk has no room for that: the page would else give up clips that are paid for.
 */
export async function searchResultOf(userData: string, jobId: string): Promise<string | null> {
  const kept = keptAs(userData, jobId);
  if (!existsSync(kept)) return null;
  const file = join(await mkdtemp(join(tmpdir(), CLIPS_FOLDER_PREFIX)), 'result.json');
  await copyFile(kept, file);
  return file;
}
