import { randomBytes } from 'node:crypto';
import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

/** The key that signs sessions, made at the first start. */
export function readSecret(file: string): string {
  const candidate = `${file}.${process.pid}`;
  writeFileSync(candidate, randomBytes(48).toString('base64url'), { mode: 0o600, flush: true });
  try {
    // `link` fails when the file exists, so two first starts at once agree on one complete key.
    linkSync(candidate, file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  } finally {
    rmSync(candidate);
  }
  return readFileSync(file, 'utf8');
}
