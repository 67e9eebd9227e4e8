import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { openHiddenDesk } from '../../desktop/hidden/hiddenDesk.ts';
import { appPaths } from '../../desktop/paths.ts';
import { OVERLAY_MANIFEST_FILE, type OverlayRequest } from '../../shared/records/overlays.ts';
import { fontCache } from '../fonts/localFonts.ts';
import { createOverlayPages, pagesAtOnce } from './overlayPages.ts';
import { renderOverlays } from './renderOverlays.ts';

/** The built tree: this program lies in "host" beside "page" and "resources". */
const build = fileURLToPath(new URL('..', import.meta.url));

/** Draws the layers of a request into a folder, as an export does between its two passes. */
async function drawLayers(requestFile: string, folder: string): Promise<void> {
  const request: OverlayRequest = JSON.parse(readFileSync(requestFile, 'utf8'));
  mkdirSync(folder, { recursive: true });
  const desktop = await openHiddenDesk('Tessary');
  try {
    desktop.server.serveFolder('/', join(build, 'page'));
    const pages = createOverlayPages({
      desktop,
      fontsDir: join(build, 'resources/engine/fonts'),
      fontCache: fontCache(appPaths('Tessary').userData),
      count: pagesAtOnce(),
    });
    const manifest = await renderOverlays(pages, request, resolve(folder));
    writeFileSync(join(folder, OVERLAY_MANIFEST_FILE), JSON.stringify(manifest));
  } finally {
    await desktop.close();
  }
}

const [requestFile, folder] = process.argv.slice(2);
if (requestFile && folder)
  await drawLayers(requestFile, folder).catch((error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
else {
  console.error('Usage: npm run layers -- <overlays.request.json> <folder>');
  process.exitCode = 1;
}
