// Draws the layers of an overlay request into a folder, without the editor: npm run layers -- <request> <folder>
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { ROOT, setUp } from './setup.mjs';

await setUp('app');
await buildAll();
const { status } = spawnSync(
  process.execPath,
  ['--enable-source-maps', join(ROOT, 'build/host/layers.mjs'), ...process.argv.slice(2)],
  // npm runs its scripts in the project's folder, but the paths are meant from where it was called.
  { stdio: 'inherit', cwd: process.env.INIT_CWD },
);
process.exitCode = status ?? 1;
