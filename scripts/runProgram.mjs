import { spawnSync } from 'node:child_process';
import { basename, join } from 'node:path';
import { nodeProgram } from './build.mjs';
import { ROOT } from './setup.mjs';

/** Builds a TypeScript file of the tests into a program, runs it, and answers its exit code. */
export async function runProgram(entry) {
  const { build } = await import('esbuild');
  const outfile = join(ROOT, 'build/speed', basename(entry).replace(/\.ts$/, '.mjs'));
  await build(nodeProgram(entry, outfile));
  return spawnSync(process.execPath, ['--enable-source-maps', outfile], { cwd: ROOT, stdio: 'inherit' })
    .status;
}
