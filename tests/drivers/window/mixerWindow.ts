import type { Page } from 'puppeteer-core';
import type { ExportWindow } from './exportWindow.ts';

export const MULTICAM = 'Multi-cam Beta';
export const MIXER = '[data-camera][data-live]';
export const MASTER_STRIP = '[data-track=master]';

/** Drops each camera's lead file on the empty screen, then its further files on its card. */
export async function dropRig(desk: ExportWindow, rig: readonly string[][]): Promise<void> {
  const app = desk.app();
  // Not by accessible names: asking for one makes the browser keep its accessibility tree, which slows every frame.
  await (await app.page.waitForSelector('header button::-p-text(Multi-cam)'))!.click();
  await app.page.waitForSelector('::-p-text(Drop your cameras)');
  await app.drop('::-p-text(Drop your cameras)', ...rig.map(([lead]) => lead!));
  await app.page.waitForSelector('aside button::-p-text(Replace)');
  for (const [index, [, ...further]] of rig.entries()) {
    if (further.length === 0) continue;
    const card = `aside li:has([type=radio]):nth-child(${index + 1})`;
    await app.drop(`${card} [title^="Drop more files"]`, ...further);
    await app.page.waitForSelector(`${card} ol`);
  }
}

/** The number of the camera on air. */
export const onAir = (page: Page): Promise<number> =>
  page.$eval(MIXER, (feed) => Number((feed as HTMLElement).dataset.camera));

/** Waits until every camera can play. */
export const camerasLoaded = (page: Page) =>
  page.waitForFunction(() => {
    const feeds = [...document.querySelectorAll('[data-camera]')];
    const isReady = (video: HTMLVideoElement) => video.readyState >= 3 && !video.seeking;
    return feeds.length > 0 && feeds.every((feed) => [...feed.querySelectorAll('video')].some(isReady));
  });

/** Clicks the ruler at a time; the whole timeline must be in view. */
export async function seekTo(page: Page, masterSec: number, lengthSec: number): Promise<void> {
  const strip = (await (await page.waitForSelector(MASTER_STRIP))!.boundingBox())!;
  await page.mouse.click(strip.x + (strip.width * masterSec) / lengthSec, strip.y - 14);
}
