// Builds every program into build/: host, bridge script, pages, engine and backend. Skips what is up to date.
import { chmodSync, existsSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const OUT = join(ROOT, 'build');
const ENGINE = join(OUT, 'resources/engine');
const SOURCES = ['shared', 'desktop', 'bridge', 'main', 'renderer', 'engine', 'backend', 'scripts'];

const newest = (path) => {
  const stat = statSync(path);
  if (!stat.isDirectory()) return /\.test\.tsx?$/.test(path) ? 0 : stat.mtimeMs;
  return readdirSync(path).reduce((latest, name) => Math.max(latest, newest(join(path, name))), 0);
};

const nodeProgram = (entry, outfile) => ({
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

async function buildPrograms() {
  const { build } = await import('esbuild');
  // The parts of an earlier build have other names.
  rmSync(join(OUT, 'host'), { recursive: true, force: true });
  await Promise.all([
    build(hostProgram()),
    build(nodeProgram('main/overlayRender/layersCommand.ts', join(OUT, 'host/layers.mjs'))),
    build(nodeProgram('backend/server.ts', join(OUT, 'backend/server.mjs'))),
    build(nodeProgram('engine/engine.ts', join(ENGINE, 'lumvex-engine/engine.mjs'))),
    build(nodeProgram('engine/faces/faceWorker.ts', join(ENGINE, 'lumvex-engine/faceWorker.mjs'))),
    build({
      entryPoints: [join(ROOT, 'bridge/page.ts')],
      outfile: join(OUT, 'host/bridge.js'),
      bundle: true,
      format: 'iife',
      target: 'es2022',
      logLevel: 'warning',
    }),
  ]);
  // `exec`: the launcher becomes the engine itself, so that the host's kill reaches the engine and its ffmpeg.
  const launcher = join(ENGINE, 'lumvex-engine/lumvex-engine');
  writeFileSync(launcher, '#!/bin/sh\nexec node --enable-source-maps "$(dirname "$0")/engine.mjs" "$@"\n');
  chmodSync(launcher, 0o755);
}

async function buildPages() {
  const { build } = await import('vite');
  await build({ configFile: join(ROOT, 'vite.config.ts'), logLevel: 'warn' });
}

async function copyAssets() {
  const assets = join(ROOT, 'scripts/assets.mjs');
  if (existsSync(assets)) await (await import('./assets.mjs')).copyAssets(ENGINE);
}

export async function buildAll({ force = false } = {}) {
  const stamp = join(OUT, 'stamp');
  const latest = Math.max(
    ...SOURCES.map((folder) => newest(join(ROOT, folder))),
    newest(join(ROOT, 'vite.config.ts')),
  );
  if (!force && existsSync(stamp) && statSync(stamp).mtimeMs >= latest) return;
  mkdirSync(OUT, { recursive: true });
  // Taken before building: a file changed meanwhile makes the next build run again.
  const startedAt = new Date();
  await Promise.all([buildPrograms(), buildPages(), copyAssets()]);
  writeFileSync(stamp, startedAt.toISOString());
}

if (process.argv[1] === fileURLToPath(import.meta.url))
  await buildAll({ force: process.argv.includes('--force') });
