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
const FONT = '/font';

type Entry = Exclude<keyof OverlayPage, '__overlayReady'>;

export interface OpenOverlay {
  page: Page;
  call<E extends Entry>(entry: E, ...args: Parameters<OverlayPage[E]>): ReturnType<OverlayPage[E]>;
  /** The page's first rows as PNG with alpha. */
  capture(width: number, height: number): Promise<Buffer>;
}

export type PageFiles = Map<string, { type: string; body: Buffer }>;

/** The overlay page as it stands in the source, by the paths of its files. */
export async function bundleOverlayPage(): Promise<PageFiles> {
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

/** The overlay page in a headless browser of its own. */
export async function openOverlayPage(): Promise<OpenOverlay & { close(): Promise<void> }> {
  const engine = mkdtempSync(join(tmpdir(), 'tessary-fonts-'));
  const assets = pathToFileURL(join(ROOT, 'scripts/assets.mjs')).href;
  (await import(/* @vite-ignore */ assets)).copyAssets(engine);
  const files = await bundleOverlayPage();
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  const page = await browser.newPage();
  await page.setRequestInterception(true);
  page.on('request', (request) => {
    const path = request.url().slice(ORIGIN.length);
    if (request.url().startsWith('data:')) return request.continue();
    if (path.startsWith(FONT)) return request.respond({ body: readFileSync(path.slice(FONT.length)) });
    const file = files.get(path);
    return request.respond(file ? { contentType: file.type, body: file.body } : { status: 404 });
  });
  page.on('pageerror', (error) => console.error(error));
  await page.evaluateOnNewDocument(
    (fontsDir, address) => {
      const readFontFile = async (path: string) => (await fetch(address + path)).arrayBuffer();
      window.lumvexOverlay = { fontsDir, readFontFile };
    },
    join(engine, 'fonts'),
    FONT,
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
