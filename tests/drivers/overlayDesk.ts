import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { openHiddenDesk } from '../../desktop/hidden/hiddenDesk.ts';
import type { HiddenPage } from '../../desktop/types.ts';
import { createOverlayPages, type OverlayPages } from '../../main/overlayRender/overlayPages.ts';
import { bundleOverlayPage } from './overlayPage.ts';

const ASSETS = pathToFileURL(fileURLToPath(new URL('../../scripts/assets.mjs', import.meta.url))).href;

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
    const file = files.get(request.url === '/overlay.html' ? '/' : (request.url ?? ''));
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
