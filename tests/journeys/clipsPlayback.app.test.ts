import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { launchApp, type TestApp } from '../drivers/app.ts';
import { startBackend, type TestBackend } from '../drivers/backend.ts';
import { makeNumberedVideo } from '../drivers/numberedVideo.ts';
import { openNumbered, shownFrames, slowProxies, watchPlayback } from '../drivers/window/clipsWindow.ts';
import { click, named } from '../drivers/window/editorWindow.ts';

const RULER = '[aria-label=Timeline] [role=slider]';
const folder = mkdtempSync(join(tmpdir(), 'tessary-clips-'));
let backend: TestBackend;
let app: TestApp;

beforeAll(async () => {
  backend = await startBackend();
  const { email, password } = await backend.createAccount();
  const account = {
    LUMVEX_API_ORIGIN: backend.origin,
    LUMVEX_ADMIN_EMAIL: email,
    LUMVEX_ADMIN_PASSWORD: password,
  };
  app = await launchApp({ env: { ...account, ...slowProxies(folder, 2.5) } });
});
afterAll(async () => {
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
});

/** Presses Play, and answers the second at which the picture plays, or the first other one that the timeline shows. */
async function playedFrom(page: Page, sec: number): Promise<number> {
  const play = (await page.waitForSelector(named('Play')))!;
  await expect.poll(() => page.$eval(RULER, (ruler) => Number(ruler.ariaValueNow))).toBe(sec);
  // Watched from before the click: a busy machine would look only seconds after it.
  const played = page.evaluate(async (sec) => {
    const plays = (video: HTMLVideoElement | null) => video?.paused === false && !video.seeking;
    for (;;) {
      await new Promise(requestAnimationFrame);
      const shown = Number(document.querySelector('[aria-label=Timeline] [role=slider]')!.ariaValueNow);
      // On a busy machine the next second may have begun.
      if (shown !== sec && shown !== sec + 1) return shown;
      if (plays(document.querySelector('[data-monitor] video, [data-stage] video'))) return sec;
    }
  }, sec);
  await play.click();
  return played;
}

test('a file that needs a proxy plays on through its reloads, both panes in step, and stops at the clip’s end', async () => {
  const { page } = app;
  await openNumbered(app, join(folder, 'talk.mkv'), {
    sec: 34,
    clipEnd: 15.06,
    options: ['-c:v', 'mpeg4', '-q:v', '2'],
  });
  // A page that stands still just before the end is told of the time only far beyond it.
  await page.evaluate(async () => {
    const player = () => document.querySelector<HTMLVideoElement>('video[controls]')!;
    const standStill = () => {
      for (const until = performance.now() + 900; performance.now() < until; );
      player().dispatchEvent(new Event('timeupdate'));
    };
    const watch = () =>
      void (player().currentTime < 14.7 ? requestAnimationFrame(watch) : setTimeout(standStill));
    watch();
  });
  await click(page, 'Replay');
  const seen = await watchPlayback(page, 15);
  expect(new Set(seen.map(({ src }) => src)).size).toBeGreaterThan(1);
  expect(seen.filter(({ sec }, i) => sec < (seen[i - 1]?.sec ?? 0) - 0.5)).toEqual([]);

  await page.waitForSelector('[aria-label=Play]');
  const lastFrame = { source: 451, panes: [451, 451] };
  await expect.poll(() => shownFrames(page)).toEqual(lastFrame);
  // A line above the players takes some of their height.
  await page.$eval('[data-framed]', ({ parentElement }) => parentElement!.style.setProperty('height', '90%'));
  await expect.poll(() => shownFrames(page)).toEqual(lastFrame);
  // The framing of what it shows can still be changed.
  await page.waitForSelector('[data-monitor] fieldset');
  await click(page, 'Pin framing here');
  await page.waitForSelector('[data-lane=pins] [aria-pressed]');
});

test.each([
  ['Clips', 'mkv', ':is([data-monitor], button[title^="Drop files here"])'],
  ['Edit', 'avi', '::-p-text(Drop a clip)'],
])('%s keeps its place where the copy isn’t ready yet', async (mode, ending, target) => {
  const { page } = app;
  const path = join(folder, `long.${ending}`);
  makeNumberedVideo(path, { sec: 30, options: ['-c:v', 'mpeg4', '-q:v', '5'] });
  await click(page, mode);
  const button = page.evaluate(async (name) => {
    while (!document.body.textContent!.includes(name)) await new Promise(requestAnimationFrame);
    return document.querySelector('header [data-kind]')!.textContent;
  }, `long.${ending}`);
  await app.drop(target, path);
  // The price of the one before could be pressed.
  expect(await button).toBe('Working out cost…');
  await page.waitForFunction(() => document.querySelector('video')?.readyState === 4);
  const goTo = async (sec: number) => {
    const ruler = (await page.$(RULER))!;
    const { x, y, width, height } = (await ruler.boundingBox())!;
    await page.mouse.click(x + (width * sec) / 30, y + height / 2);
  };

  expect(await playedFrom(page, 0)).toBe(0);
  await goTo(28);
  await click(page, 'Play');
  await goTo(1);
  // Clips plays on from there if the copy was ready after all.
  const pause = await page.$(named('Pause'));
  if (pause) {
    await pause.click();
    await goTo(1);
  }
  expect(await playedFrom(page, 1)).toBe(1);
  await click(page, 'Pause');
  await goTo(28);
  expect(await playedFrom(page, 28)).toBe(28);
});
