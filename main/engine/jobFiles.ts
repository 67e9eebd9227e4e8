import { rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** A job file holds the session credential: nobody else may read it. */
const JOB_FILE_MODE = 0o600;

export const JOB_FILE = 'job.json';

export interface FileStamp {
  path: string;
  ino: number;
  mtimeMs: number;
  size: number;
}

const stamp = (path: string): FileStamp => {
  const { ino, mtimeMs, size } = statSync(path);
  return { path, ino, mtimeMs, size };
};

export function writeJobFile(path: string, text: string): void {
  // Always a new file: one that is already there may have a second name, under which somebody else reads it.
  rmSync(path, { force: true });
  writeFileSync(path, text, { mode: JOB_FILE_MODE, flag: 'wx' });
}

export function stampWritten(path: string): FileStamp[] {
  try {
    return [stamp(path)];
  } catch {
    return [];
  }
}

/** Removes what this run wrote; a file that another run has written since stays. */
export function removeJobFiles(stamps: FileStamp[]): void {
  for (const written of stamps) {
    try {
      const now = stamp(written.path);
      if (now.ino === written.ino && now.mtimeMs === written.mtimeMs && now.size === written.size) {
        rmSync(written.path);
      }
    } catch {
      // Gone already.
    }
  }
}

export function removeWorkdir(folder: string): void {
  try {
    rmSync(folder, { recursive: true, force: true });
  } catch {
    // The stale sweep takes it later.
  }
}

/** "job.json" without its word list, which can be long and goes to "words.json" beside it. */
export function writeJobWithWords<T extends { words?: unknown }>(
  job: T,
  folder: string,
): { jobPath: string; written: FileStamp[] } {
  const { words, ...rest } = job;
  const jobPath = join(folder, JOB_FILE);
  const written: FileStamp[] = [];
  let record: Record<string, unknown> = rest;
  if (Array.isArray(words) && words.length > 0) {
    const wordsPath = join(folder, 'words.json');
    writeJobFile(wordsPath, JSON.stringify(words));
    written.push(...stampWritten(wordsPath));
    record = { ...rest, wordsPath };
  }
  writeJobFile(jobPath, JSON.stringify(record));
  written.push(...stampWritten(jobPath));
  return { jobPath, written };
}
