import type { Page } from 'puppeteer-core';
import type { PreviewWord } from '../../../shared/records/words.ts';
import { launchApp, type TestApp } from '../app.ts';
import { startBackend } from '../backend.ts';
import { startRelay } from '../relay.ts';

export const DOCK = '[role=group][aria-label=Timeline]';
export const TRANSCRIPT = '[role=listbox][aria-label=Transcript]';

/** The app, signed in, with a service that hears these words in every video. */
export async function launchHearing(words: readonly PreviewWord[], title: string) {
  const backend = await startBackend();
  const relay = await startRelay(backend.origin);
  relay.answer('/api/ai/preview', { words, title });
  const { email, password } = await backend.createAccount();
  const app = await launchApp({
    env: { LUMVEX_API_ORIGIN: relay.origin, LUMVEX_ADMIN_EMAIL: email, LUMVEX_ADMIN_PASSWORD: password },
  });
  return {
    app,
    relay,
    async close(): Promise<void> {
      await app.close();
      await relay[Symbol.asyncDispose]();
      await backend.remove();
    },
  };
}

/** Puts a video, or a folder's first, on Edit's stage and opens its transcript. */
export async function openInEdit(app: TestApp, path: string, tile = 'Drop a clip'): Promise<void> {
  // Not by its accessible name: asking for one makes the browser keep its accessibility tree, which slows every frame.
  await (await app.page.waitForSelector('header button::-p-text(Edit)'))!.click();
  await app.drop(`::-p-text(${tile})`, path);
  await app.page.waitForSelector('[data-filmstrip]');
  await app.page.click('[role=tab]::-p-text(Transcript)');
  await app.page.waitForSelector('[data-word]');
  // The tab would take the arrow keys.
  await app.page.evaluate(() => (document.activeElement as HTMLElement).blur());
}

interface Point {
  x: number;
  y: number;
}

/** A point of an element, by default its middle. */
export async function pointOn(page: Page, selector: string, across = 0.5): Promise<Point> {
  const { x, y, width, height } = (await (await page.waitForSelector(selector))!.boundingBox())!;
  return { x: x + width * across, y: y + height / 2 };
}

/** Presses and moves; the caller lets go. */
export async function dragFrom(page: Page, { x, y }: Point, dx: number, dy = 0): Promise<void> {
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + dx, y + dy, { steps: 3 });
}
