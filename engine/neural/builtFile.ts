import { fileURLToPath } from 'node:url';

/** The engine's folder: above the built program, or in the project's build when tests run the source. */
const FOLDER = new URL(
  import.meta.url.endsWith('.ts') ? '../../build/resources/engine/' : '../',
  import.meta.url,
);

/** A file that the build puts into the engine's folder, such as "models/…" or a worker's "lumvex-engine/….mjs". */
export const builtFile = (path: string): string => fileURLToPath(new URL(path, FOLDER));
