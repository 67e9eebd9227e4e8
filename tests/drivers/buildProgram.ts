import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { nodeProgram } from '../../scripts/build.mjs';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/** Makes a Node program of a test's TypeScript file and answers its path. */
export async function buildProgram(source: string): Promise<string> {
  const outfile = join(ROOT, 'build/tests', basename(source).replace(/\.ts$/, '.mjs'));
  await build(nodeProgram(source, outfile));
  return outfile;
}
