/*
 * Checks in a real browser that a pending call rejects when its page closes, crashes or loses the
 * browser, and that a new page works afterwards. The cases share one server and one set of pages,
 * so each starts from what the previous one left behind.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../browser/findBrowser.ts';
import { createLocalServer } from '../server/localServer.ts';
import type { HiddenPage } from '../types.ts';
import { createHiddenPages, type HiddenPages } from './hiddenPages.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-hidden-'));
const server = createLocalServer('app.tessary.localhost');
let pages: HiddenPages;

beforeAll(async () => {
  server.handle('/', (_, response) => {
    response.setHeader('content-type', 'text/html');
    // wait returns a promise that never settles, so only the end of the page can finish a call to
    // it.
    response.end('<script>wait = () => new Promise(() => {}); add = (a, b) => a + b;</script>');
  });
  const settings = { profile: join(folder, 'profile'), address: await server.listening, name: 'Tessary' };
  const common = { headless: true, webSecurity: true, debugPort: '' };
  pages = createHiddenPages(findBrowser(), { ...settings, ...common }, server.origin, server.cookie);
});
afterAll(async () => {
  // pages is still unset if the set-up failed before creating it.
  await pages?.close();
  server.close();
  rmSync(folder, { recursive: true, force: true });
});

const open = async () => {
  const page = await pages.open({ width: 100, height: 100 });
  await page.load(`${server.origin}/`);
  return page;
};

test.each<[string, (page: HiddenPage) => unknown]>([
  ['closed', (page) => page.close()],
  ['crashed', (page) => page.load('chrome://crash').catch(() => {})],
  ['lost its browser', () => pages.kill()],
])('of a page that %s nobody awaits an answer, and the next one works', async (_, end) => {
  const page = await open();
  // The expectation is attached before the page ends, so the rejection finds a handler.
  const answer = expect(page.call('wait')).rejects.toThrow();
  await end(page);
  await answer;
  // Closing must also succeed for a page that is already gone.
  await page.close();
  expect(await (await open()).call('add', 1, 2)).toBe(3);
});
