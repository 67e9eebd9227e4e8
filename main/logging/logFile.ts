import { appendFileSync, existsSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';

export const LOG_FILES = ['main.log', 'main.old.log'] as const;
const LOG_MAX_BYTES = 5 * 1024 * 1024;

export interface LogFile {
  write(line: string): void;
}

/** Appends lines to "main.log"; a full one becomes "main.old.log". Lines are on disk when the call returns. */
export function openLogFile(folder: string, maxBytes = LOG_MAX_BYTES): LogFile {
  const [current, old] = LOG_FILES.map((name) => join(folder, name)) as [string, string];
  mkdirSync(folder, { recursive: true });
  let size = statSync(current, { throwIfNoEntry: false })?.size ?? 0;
  return {
    write(line) {
      if (size > maxBytes) {
        // First: a file that can't be moved (Windows, while it is being read) must not fail every line to come.
        size = 0;
        if (existsSync(current)) renameSync(current, old);
      }
      const bytes = Buffer.from(`${line}\n`);
      appendFileSync(current, bytes);
      size += bytes.length;
    },
  };
}
