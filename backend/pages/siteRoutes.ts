import { mkdirSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { LOOK } from './look.ts';
import { sayPage } from './showPage.ts';

const FONT = '@fontsource-variable/plus-jakarta-sans/files/plus-jakarta-sans-latin-wght-normal.woff2';

/** The pages' look, and the downloads that whoever runs this service puts into its data folder. */
export function siteRoutes(dataFolder: string) {
  const app = new Hono();
  mkdirSync(join(dataFolder, 'downloads'), { recursive: true });
  const font = readFileSync(createRequire(import.meta.url).resolve(FONT));

  app.get('/assets/look.css', (c) => c.body(LOOK, 200, { 'Content-Type': 'text/css' }));
  app.get('/assets/font.woff2', (c) =>
    c.body(new Uint8Array(font), 200, { 'Content-Type': 'font/woff2', 'Cache-Control': 'max-age=86400' }),
  );
  app.get('/', (c) => c.redirect('/pricing'));
  // The app's chat buttons lead here: the invitation may change without a new version of the app.
  app.get('/community', (c) => {
    const invitation = process.env.TESSARY_COMMUNITY_URL;
    return invitation && URL.canParse(invitation)
      ? c.redirect(invitation)
      : sayPage(c, 'No chat here yet', 'Whoever runs this service has not opened a community chat.');
  });
  app.get('/downloads/*', serveStatic({ root: dataFolder }));
  // Nothing was published: no version is newer than this one.
  app.get('/downloads/latest.json', (c) => c.json({ version: '0.0.0', downloads: {} }));
  return app;
}
