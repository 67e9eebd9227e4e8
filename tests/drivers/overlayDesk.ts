import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { openHiddenDesk } from '../../desktop/hidden/hiddenDesk.ts';
import type { HiddenPage } from '../../desktop/types.ts';
import { createOverlayPages, type OverlayPages } from '../../main/overlayRender/overlayPages.ts';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));
const ASSETS = pathToFileURL(join(ROOT, 'scripts/assets.mjs')).href;

/** The overlay page as it stands in the source, by the paths of its files. */
async function bundleOverlayPage(): Promise<Map<string, { type: string; body: string }>> {
  const { outputFiles } = await build({
    entryPoints: [join(ROOT, 'renderer/overlay/main.ts')],
    outdir: '/',
    bundle: true,
    write: false,
    format: 'esm',
    loader: { '.woff2': 'dataurl' },
    logLevel: 'error',
  });
  const html = readFileSync(join(ROOT, 'renderer/overlay.html'), 'utf8')
    .replace('</head>', '<link rel="stylesheet" href="/main.css" /></head>')
    .replace('./overlay/main.ts', '/main.js');
  const files = new Map([['/overlay.html', { type: 'text/html', body: html }]]);
  for (const { path, text } of outputFiles)
    files.set(path, { type: path.endsWith('.js') ? 'text/javascript' : 'text/css', body: text });
  return files;
}

export interface OverlayDesk {
  pages: OverlayPages;
  /** A folder for pictures; it goes with the desk. */
  folder: string;
  close(): Promise<void>;
}

/** What draws the layers of exports, as the host has it; `change` may take the place of the pages it opens. */
export async function openOverlayDesk(
  change: (page: HiddenPage) => HiddenPage = (page) => page,
): Promise<OverlayDesk> {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-layers-'));
  (await import(/* @vite-ignore */ ASSETS)).copyAssets(join(folder, 'engine'));
  const [desk, files] = await Promise.all([openHiddenDesk('Tessary'), bundleOverlayPage()]);
  desk.server.handle('/', (request, response) => {
    const file = files.get(request.url ?? '');
    response.writeHead(file ? 200 : 404, { 'content-type': file?.type ?? 'text/plain' }).end(file?.body);
  });
  const pages = createOverlayPages({
    desktop: {
      server: desk.server,
      createHiddenPage: async (options) => change(await desk.createHiddenPage(options)),
    },
    fontsDir: join(folder, 'engine/fonts'),
    fontCache: join(folder, 'fonts'),
    count: 3,
  });
  return {
    pages,
    folder,
    async close() {
      await desk.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
