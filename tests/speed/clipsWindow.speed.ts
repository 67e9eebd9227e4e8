// Clips in the real window. Each figure is in display frames (16 ms) unless it says otherwise:
// - an HEVC file that plays from its growing proxy: how far the preview trails, and what each reload loses;
// - four hours with 40,000 words and 30 clips: selecting one of the five best, and each move of the four drags.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { overrideKey } from '../../shared/cuts/wordKeys.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import { highlightOf } from '../drivers/records/highlightOf.ts';
import {
  openNumbered,
  openRecording,
  slowProxies,
  splitFraming,
  storeRecord,
  watchPlayback,
} from '../drivers/window/clipsWindow.ts';
import { click } from '../drivers/window/editorWindow.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const FRAME_MS = 16;
/**
 * 239 whole minutes, since the long file is made of copies of one minute.
 */
const HOURS_SEC = 14_340;

const folder = mkdtempSync(join(tmpdir(), 'tessary-clips-speed-'));
const backend = await startBackend();
const { email, password } = await backend.createAccount();
const account = {
  LUMVEX_API_ORIGIN: backend.origin,
  LUMVEX_ADMIN_EMAIL: email,
  LUMVEX_ADMIN_PASSWORD: password,
};
/**
 * The backend starts first, because the app gets its origin and account through the environment.
 */
const app = await launchApp({ env: { ...account, ...slowProxies(folder, 1.4) } });
const { page } = app;

/**
 * Nearest rank on a sorted copy: of 100 values a share of 0.95 takes index 95, of 20 values index
 * 19, the largest. `values` must not be empty.
 */
const at = (values: readonly number[], share: number): number =>
  values.toSorted((a, b) => a - b)[Math.min(values.length - 1, Math.floor(values.length * share))]!;
const frames = (ms: number): string => (ms / FRAME_MS).toFixed(2);

async function growingProxy(): Promise<void> {
  const hevc = ['-c:v', 'libx265', '-preset', 'ultrafast', '-x265-params', 'log-level=none'];
  await openNumbered(app, join(folder, 'talk.mkv'), {
    sec: 34,
    clipEnd: 33,
    options: hevc,
    size: [640, 360],
  });
  await click(page, 'Replay');
  const seen = await watchPlayback(page, 20);
  // Over the half second around a reload, how much less the video played than the time that passed.
  const lostMs = seen.flatMap(({ src, atMs }, i) => {
    // A new `src` marks a reload; every other sample adds nothing to the list.
    if (i === 0 || src === seen[i - 1]!.src) return [];
    const around = seen.filter((one) => Math.abs(one.atMs - atMs) <= 250);
    const [first, last] = [around[0]!, around.at(-1)!];
    // If 500 ms pass while the video moves from 10.0 to 10.3 s, 200 ms are lost.
    return [Math.round(last.atMs - first.atMs - (last.sec - first.sec) * 1000)];
  });
  // The first second of the video is left out, so that its start does not weigh on the speed.
  const [first, last] = [seen.find(({ sec }) => sec > 1)!, seen.at(-1)!];
  const speed = ((last.sec - first.sec) * 1000) / (last.atMs - first.atMs);
  console.log(
    `the growing proxy plays at ${speed.toFixed(3)} of real time; its reloads lose ${lostMs.join(', ')} ms`,
  );

  const trails: number[] = [];
  // Twenty readings, or fewer if playback ends and the Pause button goes.
  while (trails.length < 20 && (await page.$('[aria-label=Pause]'))) trails.push(await trailOnScreen());
  console.log(`on screen the preview trails the source player by ${trails.join(' ')} video frames`);
}

/** Reads the frame numbers of the source player and of both panes from one picture of the window. */
async function trailOnScreen(): Promise<number> {
  // The boxes are in CSS pixels and serve below as places in the picture, which holds only at a
  // device scale of one.
  const [source, preview] = await Promise.all(
    ['[data-monitor] div:has(> fieldset)', '[data-framed]'].map(
      async (part) => (await (await page.$(part))!.boundingBox())!,
    ),
  );
  // One grey byte a pixel, so `y * info.width + x` finds it.
  const { data, info } = await sharp(await page.screenshot({ optimizeForSpeed: true }))
    .greyscale()
    .raw()
    .toBuffer({ resolveWithObject: true });
  // Near the left edge, where no box and no caption lies.
  const numberIn = (x: number, top: number, height: number): number =>
    Array.from({ length: 10 }, (_, bit) => {
      // Ten bands from top to bottom hold the bits, lowest first, each read at its middle: in a
      // height of 360, bit 0 is at 18 and bit 9 at 342.
      const y = Math.round(top + ((bit + 0.5) * height) / 10);
      // Bright means one. With only bands 0 and 2 bright, the number is 1 + 4 = 5.
      return data[y * info.width + Math.round(x + 8)]! > 125 ? 2 ** bit : 0;
    }).reduce((a, b) => a + b);
  const played = numberIn(source!.x, source!.y, source!.height);
  // The two panes lie one above the other, and each carries the whole number within its half. The
  // one further from the source player counts.
  const half = preview!.height / 2;
  return Math.max(...[0, half].map((top) => Math.abs(played - numberIn(preview!.x, preview!.y + top, half))));
}

/**
 * Must be plain data, as it is serialised on its way to the page: ids of cards to click, or a
 * selector and the horizontal way in pixels, negative to the left.
 */
type Gesture = { select: string[] } | { drag: string; reach: number };

/** Runs in the page. Answers the time from each event to the end of the frame that shows it. */
async function perform(gesture: Gesture): Promise<number[]> {
  const times: number[] = [];
  // Declared in here because `page.evaluate` sends only the source of `perform`; nothing outside
  // it can be reached from the page.
  const element = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const timed = (act: () => void) =>
    new Promise<void>((resolve) =>
      requestAnimationFrame(() => {
        // The clock starts inside the frame callback, so the wait for that callback is not
        // counted.
        const start = performance.now();
        act();
        // A message is taken only when the frame is drawn.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => {
          times.push(performance.now() - start);
          resolve();
        };
        // Microtasks run in order, so those that `act` has queued, such as a pending render, come
        // before the message is sent.
        queueMicrotask(() => port2.postMessage(null));
      }),
    );

  if ('select' in gesture) {
    for (const id of gesture.select) {
      await timed(() => element(`[data-card=${id}] button`).click());
      // A framing that came later would fall outside the measured time and make the figure look
      // too good.
      if (!element('[data-monitor] fieldset')) throw new Error('Its framing did not show at once.');
      // The pause is not in `times`, but whatever runs during it is in the thread time that
      // `measure` reads.
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
    return times;
  }
  const target = element(gesture.drag);
  // Measured once: the target may move with the drag, but the pointer's way counts from where it
  // began.
  const { left, top, width, height } = target.getBoundingClientRect();
  const send = (type: string, dx: number) => {
    const place = { clientX: left + width / 2 + dx, clientY: top + height / 2 };
    target.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 1, bubbles: true, cancelable: true }));
  };
  send('pointerdown', 0);
  // A hundred equal steps, each shown before the next: a reach of -200 moves 2 px to the left each
  // time.
  for (let i = 1; i <= 100; i++) await timed(() => send('pointermove', (gesture.reach * i) / 100));
  send('pointerup', gesture.reach);
  return times;
}

/** The thread's own time is told too: it holds on a busy machine. */
async function measure(name: string, gesture: Gesture): Promise<void> {
  const session = await page.createCDPSession();
  await session.send('Performance.enable');
  const threadMs = async () =>
    (await session.send('Performance.getMetrics')).metrics.find((metric) => metric.name === 'ThreadTime')!
      .value * 1000;
  // Lets earlier work settle, so that it is not charged to this gesture.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  const before = await threadMs();
  const times = await page.evaluate(perform, gesture);
  // The reading covers the whole gesture, so this is an average over its events and has no
  // percentile.
  const busy = ((await threadMs()) - before) / times.length;
  await session.detach();
  console.log(
    `${name}: ${frames(at(times, 0.5))} of a frame, ${frames(at(times, 0.95))} at the 95th percentile, ${frames(busy)} of the page's thread`,
  );
}

async function fourHours(): Promise<void> {
  const path = join(folder, 'long.mp4');
  const minute = await spokenFootage({ seconds: 60, width: 320, height: 180, frameRate: 1, sound: false });
  // `-stream_loop` counts the repeats after the first run: 238 repeats make 239 minutes, copied
  // without encoding.
  execFileSync('ffmpeg', [
    '-v',
    'error',
    '-stream_loop',
    `${HOURS_SEC / 60 - 1}`,
    '-i',
    minute.path,
    '-c',
    'copy',
    path,
  ]);
  // A word starts every 0.3585 s and lasts four fifths of that, so no two words overlap.
  const step = HOURS_SEC / 40_000;
  const words = Array.from({ length: 40_000 }, (_, i) => ({
    text: `word${i % 97}`,
    start: i * step,
    end: (i + 0.8) * step,
  }));
  // Fifty seconds each, 470 apart; the last ends at 13,740 s, inside the file. The scores fall
  // from 95 to 66, so h0 to h4 are the five best.
  const highlights = Array.from({ length: 30 }, (_, i) =>
    highlightOf(`h${i}`, 60 + i * 470, 110 + i * 470, { score: 95 - i }),
  );
  // What the prefetch leaves.
  const framing = Object.fromEntries(
    highlights.slice(0, 5).map((one) => [one.id, splitFraming(320, 180, one, one.start + 30)]),
  );
  // Every 80th word, 500 in all.
  const cutWords = words.filter((_, i) => i % 80 === 0).map(overrideKey);
  await page.reload();
  await page.setViewport({ width: 1920, height: 1080 });
  await storeRecord(page, path, { words, highlights, framing, cutWords });
  await openRecording(app, path);
  await page.locator('[role=tab]:last-child').click();
  await page.waitForSelector('[data-monitor] fieldset');
  // Goes h1, h2, h3, h4, h0 and round again: each click picks another card than the one before,
  // and all five have the stored framing that `perform` looks for.
  await measure('select one of the five best', {
    select: Array.from({ length: 20 }, (_, i) => `h${(i + 1) % 5}`),
  });
  await measure('drag a framing box', { drag: '[data-monitor] fieldset', reach: -100 });
  await measure('drag a pin', { drag: '[data-lane=pins] [aria-pressed]', reach: 100 });
  await measure('drag an edge', { drag: '[data-edge=end]', reach: -200 });
  await measure('drag the search range', {
    drag: '[aria-label="End of the stretch to analyse"]',
    reach: -400,
  });
  await page.locator('[role=tab]:first-child').click();
  await measure('drag an edge beside the transcript', { drag: '[data-edge=end]', reach: 200 });
}

try {
  await growingProxy();
  await fourHours();
} finally {
  // The app closes before the backend it was pointed at, and the folder goes last. This happens
  // also when a measurement throws.
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
}
