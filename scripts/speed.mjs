// Runs every benchmark in tests/speed/ one after another (side by side they would disturb each other) and prints
// its ratios. A benchmark never fails a build.

import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { runProgram } from './runProgram.mjs';
import { ROOT, setUp } from './setup.mjs';

await setUp('test');
await buildAll();

const folder = join(ROOT, 'tests/speed');
const wanted = process.argv.slice(2);
for (const file of readdirSync(folder)
  .filter((name) => name.endsWith('.speed.ts'))
  .sort()) {
  if (wanted.length > 0 && !wanted.some((name) => file.includes(name))) continue;
  console.log(`\n── ${file.replace('.speed.ts', '')}`);
  const status = await runProgram(join('tests/speed', file));
  if (status !== 0) console.log(`(this benchmark ended with code ${status})`);
}
