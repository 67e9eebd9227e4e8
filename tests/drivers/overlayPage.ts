import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import puppeteer, { type Page } from 'puppeteer-core';
import { findBrowser } from '../../desktop/browser/findBrowser.ts';
import type { OverlayPage } from '../../renderer/overlay/main.ts';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));
const ORIGIN = 'http://overlay.test';

type Entry = Exclude<keyof OverlayPage, '__overlayReady'>;

export interface OpenOverlay {
  page: Page;
  call<E extends Entry>(entry: E, ...args: Parameters<OverlayPage[E]>): ReturnType<OverlayPage[E]>;
  /** The page's first rows as PNG with alpha. */
  capture(width: number, height: number): Promise<Buffer>;
}

async function bundle(): Promise<Map<string, { type: string; body: Buffer }>> {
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
  const files = new Map([['/', { type: 'text/html', body: Buffer.from(html) }]]);
  for (const { path, contents } of outputFiles)
    files.set(path, {
      type: path.endsWith('.js') ? 'text/javascript' : 'text/css',
      body: Buffer.from(contents),
    });
  return files;
}

/** The overlay page as it stands in the source, in a headless browser of its own. */
export async function openOverlayPage(): Promise<OpenOverlay & { close(): Promise<void> }> {
  const engine = mkdtempSync(join(tmpdir(), 'tessary-fonts-'));
  const assets = pathToFileURL(join(ROOT, 'scripts/assets.mjs')).href;
  (await import(/* @vite-ignore */ assets)).copyAssets(engine);
  const files = await bundle();
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  const page = await browser.newPage();
  await page.setRequestInterception(true);
  page.on('request', (request) => {
    const file = files.get(request.url().slice(ORIGIN.length));
    if (request.url().startsWith('data:')) return request.continue();
    return request.respond(file ? { contentType: file.type, body: file.body } : { status: 404 });
  });
  page.on('pageerror', (error) => console.error(error));
  await page.exposeFunction('readTestFont', (path: string) => readFileSync(path).toString('base64'));
  await page.evaluateOnNewDocument(
    (fontsDir) => {
      const readFontFile = (path: string) =>
        (window as unknown as { readTestFont(path: string): Promise<string> }).readTestFont(path);
      window.lumvexOverlay = { fontsDir, readFontFile };
    },
    join(engine, 'fonts'),
  );
  await page.setViewport({ width: 1080, height: 1920 });
  await page.goto(`${ORIGIN}/`);
  await page.evaluate(() => window.__overlayReady);
  const session = await page.createCDPSession();
  await session.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } });
  return {
    page,
    call: ((entry: Entry, ...args: unknown[]) =>
      page.evaluate(
        (name, given) => (window[name] as (...args: unknown[]) => unknown)(...given),
        entry,
        args,
      )) as OpenOverlay['call'],
    capture: async (width, height) => {
      const { data } = await session.send('Page.captureScreenshot', {
        format: 'png',
        optimizeForSpeed: true,
        clip: { x: 0, y: 0, width, height, scale: 1 },
      });
      return Buffer.from(data, 'base64');
    },
    close: async () => {
      await browser.close();
      rmSync(engine, { recursive: true, force: true });
    },
  };
}
