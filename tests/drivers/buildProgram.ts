import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));

/** Makes a Node program of a test's TypeScript file and answers its path. */
export async function buildProgram(source: string): Promise<string> {
  const outfile = join(ROOT, 'build/tests', basename(source).replace(/\.ts$/, '.mjs'));
  await build({
    entryPoints: [join(ROOT, source)],
    outfile,
    bundle: true,
    platform: 'node',
    target: 'node20',
    format: 'esm',
    packages: 'external',
    sourcemap: true,
    logLevel: 'warning',
  });
  return outfile;
}
