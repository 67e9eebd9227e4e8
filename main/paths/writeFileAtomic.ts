import { renameSync, rmSync, writeFileSync } from 'node:fs';
import { temporaryName } from './temporaryName.ts';

/** Replaces a file in one step: a crash or a full disk leaves the old one whole. */
export function writeFileAtomic(file: string, text: string | Uint8Array): void {
  const temporary = temporaryName(file);
  try {
    // Without the flush a power cut can leave the new name on an empty file.
    writeFileSync(temporary, text, { flush: true });
    renameSync(temporary, file);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
