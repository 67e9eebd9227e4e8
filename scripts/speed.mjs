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
const files = readdirSync(folder)
  .filter((name) => name.endsWith('.speed.ts'))
  .sort();
/** A benchmark's whole name means that one alone; any other word means all that have it in their names. */
const means = (word, file) =>
  files.includes(`${word}.speed.ts`) ? file === `${word}.speed.ts` : file.includes(word);
for (const file of files) {
  if (wanted.length > 0 && !wanted.some((word) => means(word, file))) continue;
  console.log(`\n── ${file.replace('.speed.ts', '')}`);
  const startedAt = Date.now();
  const status = await runProgram(join('tests/speed', file));
  const took = `took ${Math.round((Date.now() - startedAt) / 1000)} s`;
  console.log(status === 0 ? `(${took})` : `(${took} and ended with code ${status})`);
}
