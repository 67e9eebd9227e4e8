// The dock and the transcript in the real window, on four hours with 40,000 words and 500 cuts. A figure is the time
// from an input to the end of the frame that shows it: store, React, style, layout and paint, in processor time of the
// page's thread, so that a busy machine changes it little. `TESSARY_SPEED_SCRUB_SEC=600` scrubs for the full ten minutes.
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DOCK, launchHearing, openInEdit, pointOn, TRANSCRIPT } from '../drivers/editedClip.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const LENGTH_SEC = 4 * 3600;
const WORD_COUNT = 40_000;
const CUTS = 500;
const SCRUB_SEC = Number(process.env.TESSARY_SPEED_SCRUB_SEC ?? 20);
const FRAME_MS = 16;
const RULER = '[aria-label="Scrub the timeline"]';
const TRIM_END = '[aria-label="Trim end"]';

const VOCABULARY = 'we talk about how to grow a small business without losing your mind today.'.split(' ');
const words = Array.from({ length: WORD_COUNT }, (_, i) => {
  const start = (i * LENGTH_SEC) / WORD_COUNT;
  return { word: VOCABULARY[i % VOCABULARY.length]!, start, end: start + 0.3 };
});

async function fourHours(): Promise<string> {
  const shelf = join(tmpdir(), 'tessary-fixtures');
  const path = join(shelf, 'four-hours.mp4');
  if (existsSync(path)) return path;
  mkdirSync(shelf, { recursive: true });
  const source = await spokenFootage({
    width: 160,
    height: 90,
    frameRate: 2,
    seconds: 4,
    sentences: ['We talk about it.'],
  });
  const loop = ['-stream_loop', '-1', '-i', source.path, '-t', String(LENGTH_SEC), '-c', 'copy'];
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...loop, `${path}.part.mp4`]);
  renameSync(`${path}.part.mp4`, path);
  return path;
}

const path = await fourHours();
const editor = await launchHearing(words, 'Four hours of talk');
const { page } = editor.app;
page.setDefaultTimeout(300_000);
const session = await page.createCDPSession();
await session.send('Performance.enable', { timeDomain: 'threadTicks' });

async function metric(name: string): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return metrics.find((one) => one.name === name)!.value;
}

/** A message is taken only when the frame is drawn. */
const frameEnd = () =>
  page.evaluate(
    () =>
      new Promise((resolve) =>
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => resolve(null);
          port2.postMessage(null);
        }),
      ),
  );

async function cost(act: () => Promise<unknown>): Promise<number> {
  const before = await metric('TaskDuration');
  await act();
  await frameEnd();
  return ((await metric('TaskDuration')) - before) * 1000;
}

async function costs(count: number, act: (i: number) => Promise<unknown>): Promise<number[]> {
  const times = [];
  for (let i = 0; i < count; i++) times.push(await cost(() => act(i)));
  return times;
}

const percentile = (times: readonly number[], share: number) =>
  times.toSorted((a, b) => a - b)[Math.min(times.length - 1, Math.floor(times.length * share))]!;

function report(name: string, times: readonly number[], limitMs = FRAME_MS): void {
  const high = percentile(times, 0.95);
  const figures = `median ${percentile(times, 0.5).toFixed(1)} ms, 95th percentile ${high.toFixed(1)} ms`;
  console.log(`${name.padEnd(36)} ${figures} = ${(high / limitMs).toFixed(2)} of ${limitMs} ms`);
}

async function dragCosts(selector: string, offsetAt: (i: number) => number, count = 60): Promise<number[]> {
  const { x, y } = await pointOn(page, selector);
  await page.mouse.move(x, y);
  await page.mouse.down();
  const times = await costs(count, (i) => page.mouse.move(x + offsetAt(i), y));
  await page.keyboard.press('Escape');
  await page.mouse.up();
  return times;
}

async function wheelCosts(count: number, deltaAt: (i: number) => number): Promise<number[]> {
  const { x, y } = await pointOn(page, RULER);
  await page.mouse.move(x, y);
  await page.keyboard.down('Control');
  const times = await costs(count, (i) => page.mouse.wheel({ deltaY: deltaAt(i) }));
  await page.keyboard.up('Control');
  return times;
}

/** Cuts one word in eighty. The transcript of a long clip can be edited only while the clip is trimmed to its beginning. */
async function cutWords(): Promise<number[]> {
  const { x, y } = await pointOn(page, TRIM_END);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(80, y, { steps: 2 });
  await page.mouse.up();
  const times = [];
  for (let cut = 0; cut < CUTS; cut++) {
    await page.$eval(TRANSCRIPT, selectWord, 40 + (cut * WORD_COUNT) / CUTS);
    await frameEnd();
    times.push(await cost(() => page.keyboard.press('Delete')));
  }
  await page.click('button::-p-text(Whole clip)');
  return times;
}

/** Runs in the page: scrolls on until the word is drawn, and clicks it. */
async function selectWord(list: Element, index: number): Promise<void> {
  const word = () => list.querySelector(`[data-word="${index}"]`);
  while (!word()) {
    list.scrollTop += 400;
    await new Promise(requestAnimationFrame);
  }
  for (const type of ['mousedown', 'mouseup']) word()!.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  (list as HTMLElement).focus();
}

const wave = (i: number) => Math.sin(i / 9);

async function heapMb(): Promise<string> {
  await session.send('HeapProfiler.collectGarbage');
  return `${((await metric('JSHeapUsedSize')) / 1e6).toFixed(1)} MB, ${await metric('Nodes')} nodes`;
}

try {
  await page.setViewport({ width: 1920, height: 1080 });
  await openInEdit(editor.app, path);

  const opens = [];
  for (let i = 0; i < 5; i++) {
    await page.click('[role=tab]::-p-text(Videos)');
    const { x, y } = await pointOn(page, '[role=tab]::-p-text(Transcript)');
    opens.push(await cost(() => page.mouse.click(x, y).then(frameEnd)));
  }
  report('open the transcript', opens, 300);

  const cuts = await cutWords();
  report('cut a word', cuts, 50);
  const [first, last] = [cuts.slice(0, 10), cuts.slice(-10)].map((times) => percentile(times, 0.5));
  console.log(`${'the last cuts against the first'.padEnd(36)} ${(last! / first!).toFixed(2)} (at most 2)`);
  console.log(`finished length: ${await page.$eval('[data-clock] span', (total) => total.textContent)}`);

  report('nothing (the measuring itself)', await costs(30, async () => {}));
  report('scrub, all in view', await dragCosts(RULER, (i) => 800 * wave(i)));
  report('drag a piece’s edge, all in view', await dragCosts(TRIM_END, (i) => -420 + 400 * wave(i)));
  report('zoom in and out', await wheelCosts(120, (i) => (Math.floor(i / 30) % 2 ? 100 : -100)));
  await wheelCosts(17, () => -100);
  report('scrub, zoomed in', await dragCosts(RULER, (i) => 800 * wave(i)));
  report('drag a cut’s edge', await dragCosts(`${DOCK} [aria-label^="Cut end"]`, (i) => 3 * wave(i * 5)));

  await page.click('[aria-label=Play]');
  report('play, each frame', await costs(240, async () => {}));
  await page.click('[aria-label=Pause]');

  await page.click('button::-p-text(Fit)');
  const heaps = [await heapMb()];
  for (let quarter = 0; quarter < 4; quarter++) {
    for (const startedAt = Date.now(); Date.now() - startedAt < SCRUB_SEC * 250; )
      await dragCosts(RULER, (i) => 900 * wave(i + Date.now()), 30);
    heaps.push(await heapMb());
  }
  console.log(`memory over ${SCRUB_SEC} s of scrubbing: ${heaps.join(' → ')}`);
} finally {
  await editor.close();
}
