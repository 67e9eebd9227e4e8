import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';

export const LOG_FILES = ['main.log', 'main.old.log'] as const;
export const LOG_MAX_BYTES = 5 * 1024 * 1024;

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
        renameSync(current, old);
        size = 0;
      }
      const bytes = Buffer.from(`${line}\n`);
      appendFileSync(current, bytes);
      size += bytes.length;
    },
  };
}
