// Clips in the real window. Each figure is in display frames (16 ms) unless it says otherwise:
// - an HEVC file that plays from its growing proxy: how far the preview trails, and what each reload loses;
// - four hours with 40,000 words and 30 clips: selecting one of the five best, and each move of the four drags.
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { overrideKey } from '../../shared/cuts/wordKeys.ts';
import { launchApp } from '../drivers/app.ts';
import { startBackend } from '../drivers/backend.ts';
import {
  openNumbered,
  openRecording,
  shownFrames,
  slowProxies,
  splitFraming,
  storeRecord,
  watchPlayback,
} from '../drivers/clipsWindow.ts';
import { click } from '../drivers/editorWindow.ts';
import { highlightOf } from '../drivers/highlightOf.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const FRAME_MS = 16;
const HOURS_SEC = 14_340;

const folder = mkdtempSync(join(tmpdir(), 'tessary-clips-speed-'));
const backend = await startBackend();
const { email, password } = await backend.createAccount();
const account = {
  LUMVEX_API_ORIGIN: backend.origin,
  LUMVEX_ADMIN_EMAIL: email,
  LUMVEX_ADMIN_PASSWORD: password,
};
const app = await launchApp({ env: { ...account, ...slowProxies(folder, 1.4) } });
const { page } = app;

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
  const seen = await watchPlayback(page, 22);
  // Over the half second around a reload, how much less the video played than the time that passed.
  const lostMs = seen.flatMap(({ src, atMs }, i) => {
    if (i === 0 || src === seen[i - 1]!.src) return [];
    const around = seen.filter((one) => Math.abs(one.atMs - atMs) <= 250);
    const [first, last] = [around[0]!, around.at(-1)!];
    return [Math.round(last.atMs - first.atMs - (last.sec - first.sec) * 1000)];
  });
  const [first, last] = [seen.find(({ sec }) => sec > 1)!, seen.at(-1)!];
  const speed = ((last.sec - first.sec) * 1000) / (last.atMs - first.atMs);
  console.log(
    `the growing proxy plays at ${speed.toFixed(3)} of real time; its reloads lose ${lostMs.join(', ')} ms`,
  );

  const trails: number[] = [];
  for (let i = 0; i < 30; i++) {
    const { source, panes } = await shownFrames(page);
    trails.push(Math.max(...panes.map((pane) => Math.abs(source - pane))));
    await new Promise((resolve) => setTimeout(resolve, 150));
  }
  console.log(
    `the preview trails by ${at(trails, 0.5)} video frames, ${at(trails, 0.95)} at the 95th percentile`,
  );
}

/** Runs in the page: from an event to the end of the frame that shows it, taking in the store, React, layout and paint. */
async function measure(): Promise<Record<string, number[]>> {
  const times: Record<string, number[]> = {};
  const element = (selector: string) => document.querySelector<HTMLElement>(selector)!;
  const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  const timed = (name: string, act: () => void) =>
    new Promise<void>((resolve) =>
      requestAnimationFrame(() => {
        const start = performance.now();
        act();
        // React draws a move in a task of its own, which this one follows.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => {
          document.body.getBoundingClientRect();
          times[name] = [...(times[name] ?? []), performance.now() - start];
          resolve();
        };
        queueMicrotask(() => port2.postMessage(null));
      }),
    );

  for (let i = 1; i <= 20; i++) {
    await timed('select one of the five best', () => element(`[data-card=h${i % 5}] button`).click());
    if (!element('[data-monitor] fieldset')) throw new Error('Its framing did not show at once.');
    await rest(200);
  }

  async function drag(name: string, selector: string, reach: number): Promise<void> {
    const target = element(selector);
    const { left, top, width, height } = target.getBoundingClientRect();
    const send = (type: string, dx: number) => {
      const place = { clientX: left + width / 2 + dx, clientY: top + height / 2 };
      target.dispatchEvent(
        new PointerEvent(type, { ...place, pointerId: 1, bubbles: true, cancelable: true }),
      );
    };
    send('pointerdown', 0);
    for (let i = 1; i <= 100; i++) await timed(name, () => send('pointermove', (reach * i) / 100));
    send('pointerup', reach);
    await rest(800);
  }
  await drag('drag a framing box', '[data-monitor] fieldset', -100);
  await drag('drag a pin', '[data-lane=pins] [aria-pressed]', 100);
  await drag('drag an edge', '[data-edge=end]', -200);
  await drag('drag the search range', '[aria-label="End of the stretch to analyse"]', -400);
  element('[role=tab]').click();
  await rest(300);
  await drag('drag an edge beside the transcript', '[data-edge=end]', 200);
  return times;
}

async function fourHours(): Promise<void> {
  const path = join(folder, 'long.mp4');
  const minute = await spokenFootage({ seconds: 60, width: 320, height: 180, frameRate: 1, sound: false });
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
  const step = HOURS_SEC / 40_000;
  const words = Array.from({ length: 40_000 }, (_, i) => ({
    text: `word${i % 97}`,
    start: i * step,
    end: (i + 0.8) * step,
  }));
  const highlights = Array.from({ length: 30 }, (_, i) =>
    highlightOf(`h${i}`, 60 + i * 470, 110 + i * 470, { score: 95 - i }),
  );
  // What the prefetch leaves.
  const framing = Object.fromEntries(
    highlights.slice(0, 5).map((one) => [one.id, splitFraming(320, 180, one, one.start + 30)]),
  );
  const cutWords = words.filter((_, i) => i % 80 === 0).map(overrideKey);
  await page.reload();
  await page.setViewport({ width: 1920, height: 1080 });
  await storeRecord(page, path, { words, highlights, framing, cutWords });
  await openRecording(app, path);
  await page.locator('[role=tab]:last-child').click();
  await page.waitForSelector('[data-monitor] fieldset');
  for (const [name, times] of Object.entries(await page.evaluate(measure)))
    console.log(
      `${name}: ${frames(at(times, 0.5))} of a frame, ${frames(at(times, 0.95))} at the 95th percentile`,
    );
}

try {
  await growingProxy();
  await fourHours();
} finally {
  await app.close();
  await backend.remove();
  rmSync(folder, { recursive: true, force: true });
}
