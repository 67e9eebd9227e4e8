import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import type { HostMessage } from '../../../bridge/messages.ts';
import { addSpeakerFrom } from '../../../renderer/lib/framing/peopleOnScreen.ts';
import { docToTimeline } from '../../../shared/framing/layoutDoc.ts';
import { wholeShotDoc } from '../../../shared/framing/wholeShot.ts';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { TestApp } from '../app.ts';
import { makeNumberedVideo } from '../numberedVideo.ts';
import { highlightOf } from '../records/highlightOf.ts';

/** Drops a recording on the empty Clips screen, and waits until it shows. */
export async function openRecording(app: TestApp, path: string): Promise<void> {
  await app.drop('button[title^="Drop files here"]', path);
  await app.page.waitForSelector('[data-monitor]');
}

/** Stores a record for a recording, as an earlier session would have left it. */
export const storeRecord = (page: Page, path: string, fields: Partial<Record<keyof ClipsProject, unknown>>) =>
  page.evaluate(
    async (path, fields) => {
      const source = { path, hash: await window.lumvex.clipsHash(path), durationSec: 0 };
      await window.lumvex.clipsSaveProject({ ...fields, source } as ClipsProject);
    },
    path,
    { version: 6, ...fields },
  );

/** The one saved record, with every waiting change written. */
export async function savedRecord({ page, userData }: TestApp): Promise<ClipsProject> {
  const flush: HostMessage = { type: 'event', name: 'onProjectFlush', payload: [0] };
  await page.evaluate(`desktopReceive(${JSON.stringify(JSON.stringify(flush))})`);
  // The host takes requests in order, so this answer follows the save.
  await page.evaluate(() => window.lumvex.outputDir());
  const folder = join(userData, 'clips-projects');
  const name = readdirSync(folder).find((file) => file.endsWith('.json'))!;
  return JSON.parse(readFileSync(join(folder, name), 'utf8'));
}

/** Drags an element by its middle, as far as the window allows. */
export async function dragBy(page: Page, selector: string, dx: number, dy: number): Promise<void> {
  const { x, y } = await (await page.waitForSelector(selector))!.clickablePoint();
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(Math.max(0, x + dx), Math.max(0, y + dy), { steps: 4 });
  await page.mouse.up();
}

/** A picture as a coarse grid of greys; `input` are ffmpeg's options for it. */
export const greyGrid = (input: string[], bytes?: Buffer): Buffer =>
  execFileSync(
    'ffmpeg',
    [
      '-v',
      'error',
      ...input,
      '-frames:v',
      '1',
      '-vf',
      'scale=9:16:flags=area,format=gray',
      '-f',
      'rawvideo',
      '-',
    ],
    { input: bytes },
  );

/** The 9:16 preview's picture without its overlays, once the player is at rest. */
export async function previewGrid(page: Page): Promise<Buffer> {
  await page.waitForFunction(
    () => !document.querySelector<HTMLVideoElement>('[data-monitor] video')!.seeking,
  );
  const url = await page.evaluate(async () => {
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    return document.querySelector<HTMLCanvasElement>('[data-framed]')!.toDataURL();
  });
  return greyGrid(['-i', '-'], Buffer.from(url.split(',')[1]!, 'base64'));
}

/** A saved framing that shows one person, and from `splitSec` on two. */
export function splitFraming(width: number, height: number, { start, end }: Span, splitSec: number) {
  const whole = wholeShotDoc(width, height, end);
  const doc = addSpeakerFrom(
    { ...whole, segments: [{ ...whole.segments[0]!, start }] },
    splitSec,
    width,
    height,
  );
  return { start, end, maxPeople: null, timeline: docToTimeline(doc) };
}

/** The app's environment in which proxies are made at so many times the recording's own speed. */
export function slowProxies(folder: string, speed: number): Record<string, string> {
  const real = execFileSync('which', ['ffmpeg'], { encoding: 'utf8' }).trim();
  const script = `#!/bin/sh\ncase "$*" in *proxies*-progress*|*-progress*proxies*) exec ${real} -readrate ${speed} "$@";; esac\nexec ${real} "$@"\n`;
  writeFileSync(join(folder, 'ffmpeg'), script, { mode: 0o755 });
  return { PATH: `${folder}:${process.env.PATH}` };
}

/** The frame numbers that the two halves of the preview show, and the one at the source player's time. */
export const shownFrames = (page: Page): Promise<{ source: number; panes: number[] }> =>
  page.evaluate(async () => {
    const BITS = 10;
    await new Promise(requestAnimationFrame);
    const source = Math.floor(
      document.querySelector<HTMLVideoElement>('video[controls]')!.currentTime * 30 + 0.01,
    );
    const context = new OffscreenCanvas(1, BITS * 2).getContext('2d')!;
    context.drawImage(document.querySelector<HTMLCanvasElement>('[data-framed]')!, 0, 0, 1, BITS * 2);
    const { data } = context.getImageData(0, 0, 1, BITS * 2);
    const numberAt = (row: number) =>
      Array.from({ length: BITS }, (_, bit) => (data[(row + bit) * 4]! > 125 ? 2 ** bit : 0)).reduce(
        (a, b) => a + b,
      );
    return { source, panes: [numberAt(0), numberAt(BITS)] };
  });

/** The source player's address and time at every display frame, until it has played up to a second. */
export const watchPlayback = (page: Page, untilSec: number) =>
  page.evaluate(async (untilSec) => {
    const seen: { atMs: number; src: string; sec: number }[] = [];
    while ((seen.at(-1)?.sec ?? 0) < untilSec) {
      await new Promise(requestAnimationFrame);
      const { src, currentTime: sec } = document.querySelector<HTMLVideoElement>('video[controls]')!;
      seen.push({ atMs: performance.now(), src, sec });
    }
    return seen;
  }, untilSec);

/** Opens wide numbered footage with one clip from its beginning, framed as a split, and waits until it can play. */
export async function openNumbered(
  app: TestApp,
  path: string,
  {
    sec,
    clipEnd,
    options,
    size = [320, 180],
  }: { sec: number; clipEnd: number; options: string[]; size?: [number, number] },
): Promise<void> {
  makeNumberedVideo(path, { sec, options, filter: `scale=${size.join(':')}:flags=neighbor,setsar=1` });
  const clip = highlightOf('a', 0, clipEnd);
  await storeRecord(app.page, path, { highlights: [clip], framing: { a: splitFraming(...size, clip, 0) } });
  await openRecording(app, path);
  await app.page.waitForFunction(() => document.querySelector('video')?.readyState === 4, {
    timeout: 120_000,
  });
}
