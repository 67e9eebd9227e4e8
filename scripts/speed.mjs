// Runs every benchmark in tests/speed/ one after another (side by side they would disturb each other) and prints
// its ratios. A benchmark never fails a build.

import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildAll, nodeProgram } from './build.mjs';
import { ROOT, setUp } from './setup.mjs';

await setUp('test');
await buildAll();
const { build } = await import('esbuild');

const folder = join(ROOT, 'tests/speed');
const wanted = process.argv.slice(2);
for (const file of readdirSync(folder)
  .filter((name) => name.endsWith('.speed.ts'))
  .sort()) {
  if (wanted.length > 0 && !wanted.some((name) => file.includes(name))) continue;
  const outfile = join(ROOT, 'build/speed', file.replace(/\.ts$/, '.mjs'));
  await build(nodeProgram(join('tests/speed', file), outfile));
  console.log(`\n── ${file.replace('.speed.ts', '')}`);
  const { status } = spawnSync(process.execPath, ['--enable-source-maps', outfile], {
    cwd: ROOT,
    stdio: 'inherit',
  });
  if (status !== 0) console.log(`(this benchmark ended with code ${status})`);
}
