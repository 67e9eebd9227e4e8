import { randomBytes } from 'node:crypto';
import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

/** The key that signs sessions, made at the first start. */
export function readSecret(file: string): string {
  const candidate = `${file}.${process.pid}`;
  writeFileSync(candidate, randomBytes(48).toString('base64url'), { mode: 0o600, flush: true });
  try {
    // A link is refused when the file is there: two first starts at once agree on one key, and it is never half written.
    linkSync(candidate, file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  } finally {
    rmSync(candidate);
  }
  return readFileSync(file, 'utf8');
}
