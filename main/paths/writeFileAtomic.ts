import { renameSync, rmSync, writeFileSync } from 'node:fs';

/** Replaces a file in one step: a crash or a full disk leaves the old one whole. */
export function writeFileAtomic(file: string, text: string | Uint8Array): void {
  const temporary = `${file}.${process.pid}.tmp`;
  try {
    writeFileSync(temporary, text);
    renameSync(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
