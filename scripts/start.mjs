// `npm start`: installs what is missing, builds, and opens the app, with a backend of its own unless another is set.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { readSetting } from './envFile.mjs';
import { prepareLocalBackend } from './localBackend.mjs';
import { ROOT, setUp } from './setup.mjs';

setUp(['app']);
const { buildAll } = await import('./build.mjs');
await buildAll();

/** npm runs this in the project's folder: a named file means the one where the command was typed. */
const typedIn = process.env.INIT_CWD ?? process.cwd();
const args = process.argv.slice(2).map((arg) => {
  const path = resolve(typedIn, arg);
  return existsSync(path) ? path : arg;
});

const backend = readSetting('LUMVEX_API_ORIGIN') ? null : await prepareLocalBackend();
const backendProcess = backend?.start();

// A process group of its own: Ctrl+C reaches this script alone, which then passes on one single request to quit.
const host = spawn(process.execPath, ['--enable-source-maps', join(ROOT, 'build/host/host.mjs'), ...args], {
  cwd: ROOT,
  env: { ...process.env, ...backend?.hostEnvironment },
  stdio: 'inherit',
  detached: process.platform !== 'win32',
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => host.kill('SIGTERM'));
host.on('exit', (code) => {
  // Only now: a quitting host still hands reserved tokens back.
  backendProcess?.kill();
  process.exitCode = code ?? 1;
});
