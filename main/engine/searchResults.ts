import { readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { CLIPS_FOLDER_PREFIX, engineFolders, shortHash } from './workFolders.ts';

const noteName = (jobId: string): string => `result-of-${shortHash(jobId)}`;

/** Written before the engine charges the search: whoever asked for it may be gone when its result is read. */
export const noteSearchResult = (workdir: string, jobId: string, file: string): void =>
  writeFileSync(join(workdir, noteName(jobId)), file, { mode: 0o600 });

/** The result file of a finished search, also of an earlier start; null when it is gone. */
export async function searchResultOf(jobId: string, root = tmpdir()): Promise<string | null> {
  for (const folder of await engineFolders(root)) {
    if (!basename(folder).startsWith(CLIPS_FOLDER_PREFIX)) continue;
    try {
      return readFileSync(join(folder, noteName(jobId)), 'utf8');
    } catch {
      // The folder of another recording.
    }
  }
  return null;
}
