// Builds every program into build/: host, bridge script, pages, engine and backend. Skips what is up to date.
import { existsSync, mkdirSync, readdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { copyAssets } from './assets.mjs';
import { copyModels } from './models.mjs';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const OUT = join(ROOT, 'build');
const ENGINE = join(OUT, 'resources/engine');
const SOURCES = ['shared', 'desktop', 'bridge', 'main', 'renderer', 'engine', 'backend', 'scripts'];

const newest = (path) => {
  const stat = statSync(path);
  if (!stat.isDirectory()) return /\.test\.tsx?$/.test(path) ? 0 : stat.mtimeMs;
  return readdirSync(path).reduce((latest, name) => Math.max(latest, newest(join(path, name))), 0);
};

export const nodeProgram = (entry, outfile) => ({
  entryPoints: [join(ROOT, entry)],
  outfile,
  bundle: true,
  platform: 'node',
  target: 'node20',
  format: 'esm',
  packages: 'external',
  sourcemap: true,
  logLevel: 'warning',
});

/** In parts: the browser starts before the rest of the host is even read. */
const hostProgram = () => ({
  ...nodeProgram('main/start/host.ts'),
  outdir: join(OUT, 'host'),
  outExtension: { '.js': '.mjs' },
  splitting: true,
  chunkNames: 'part-[hash]',
});

/** With its libraries inside: the window waits for the backend, which would first read hundreds of their files. */
const backendProgram = () => ({
  ...nodeProgram('backend/server.ts', join(OUT, 'backend/server.mjs')),
  packages: 'bundle',
  external: ['better-sqlite3'],
  sourcemap: false,
});

/**
 * The engine's executable. It becomes the engine, because the host's kill reaches only one level down, and it runs
 * the host's own Node: started from the desktop, none may be on the path.
 */
const LAUNCHER = `#!/bin/sh
exec "\${TESSARY_NODE:-node}" --enable-source-maps "$(dirname "$0")/engine.mjs" "$@"
`;

async function buildPrograms() {
  const { build } = await import('esbuild');
  // What an earlier build left has other names, and would be found.
  for (const folder of [join(OUT, 'host'), join(ENGINE, 'lumvex-engine')])
    rmSync(folder, { recursive: true, force: true });
  await Promise.all([
    build(hostProgram()),
    build(nodeProgram('main/overlayRender/layersCommand.ts', join(OUT, 'host/layers.mjs'))),
    build(backendProgram()),
    build(nodeProgram('engine/engine.ts', join(ENGINE, 'lumvex-engine/engine.mjs'))),
    build(nodeProgram('engine/scan/trackerWorker.ts', join(ENGINE, 'lumvex-engine/trackerWorker.mjs'))),
    build(
      nodeProgram('engine/speech/recogniser/speechWorker.ts', join(ENGINE, 'lumvex-engine/speechWorker.mjs')),
    ),
    build({
      entryPoints: [join(ROOT, 'bridge/page.ts')],
      outfile: join(OUT, 'host/bridge.js'),
      bundle: true,
      format: 'iife',
      target: 'es2022',
      logLevel: 'warning',
    }),
  ]);
  writeFileSync(join(ENGINE, 'lumvex-engine/lumvex-engine'), LAUNCHER, { mode: 0o755 });
}

async function buildPages() {
  const { build } = await import('vite');
  await build({ configFile: join(ROOT, 'vite.config.ts'), logLevel: 'warn' });
}

export async function buildAll({ force = false } = {}) {
  const stamp = join(OUT, 'stamp');
  const latest = Math.max(
    ...[...SOURCES, 'vite.config.ts', 'package-lock.json'].map((path) => newest(join(ROOT, path))),
  );
  if (!force && existsSync(stamp) && statSync(stamp).mtimeMs >= latest) return;
  mkdirSync(OUT, { recursive: true });
  // Taken before building: a file changed meanwhile makes the next build run again.
  const startedAt = new Date();
  await Promise.all([buildPrograms(), buildPages(), copyAssets(ENGINE), copyModels(ENGINE)]);
  writeFileSync(stamp, '');
  utimesSync(stamp, startedAt, startedAt);
}

if (process.argv[1] === fileURLToPath(import.meta.url))
  await buildAll({ force: process.argv.includes('--force') });
