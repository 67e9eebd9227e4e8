import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/** The engine's folder as seen from the built engine, from a benchmark, from a test's own engine, and from this source file. */
const FOLDERS = [
  '../',
  '../resources/engine/',
  '../../resources/engine/',
  '../../build/resources/engine/',
].map((path) => new URL(path, import.meta.url));

/** A file that the build puts into the engine's folder, such as "models/…" or a worker's "lumvex-engine/….mjs". */
export function builtFile(path: string): string {
  const folder = FOLDERS.find((url) => existsSync(new URL('lumvex-engine/', url))) ?? FOLDERS[0];
  return fileURLToPath(new URL(path, folder));
}
