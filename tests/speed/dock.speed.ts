// The dock and the transcript in the real window, on four hours with 40,000 words and 500 cuts. Figures are processor
// time of the page's thread (store, React, style, layout, paint, incoming video data): for a gesture that of each frame,
// with one input a frame; else from the input to the end of its frame. `TESSARY_SPEED_SCRUB_SEC=600` scrubs for ten minutes.
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { transcriptWords } from '../../renderer/lib/words/transcriptWords.ts';
import { setCut } from '../../shared/cuts/wordEdits.ts';
import { EMPTY_EDITS } from '../../shared/records/words.ts';
import { DOCK, launchHearing, openInEdit, pointOn, TRANSCRIPT } from '../drivers/window/editedClip.ts';
import {
  FRAMES,
  frameCosts,
  percentile,
  perform,
  RULER,
  report,
  whileDragging,
} from '../drivers/window/frameCosts.ts';
import { stageStores } from '../drivers/window/stage.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const LENGTH_SEC = 4 * 3600;
const WORD_COUNT = 40_000;
/**
 * One word in eighty: 40,000 / 500. The step of 80 in `cutByHand` matches it.
 */
const CUTS = 500;
const TIMED_CUTS = 15;
const SCRUB_SEC = Number(process.env.TESSARY_SPEED_SCRUB_SEC ?? 8);
const TRIM_END = '[aria-label="Trim end"]';

const VOCABULARY = 'we talk about how to grow a small business without losing your mind today.'.split(' ');
const words = Array.from({ length: WORD_COUNT }, (_, i) => {
  // A word every 0.36 s that lasts 0.3 s, so a short gap follows each.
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
  // Repeats without end and stops at 14,400 s, copying the streams as they are.
  const loop = ['-stream_loop', '-1', '-i', source.path, '-t', String(LENGTH_SEC), '-c', 'copy'];
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...loop, `${path}.part.mp4`]);
  // The final name appears only when the film is whole. A run broken off halfway leaves just the
  // part file, which the check at the top does not take for the film.
  renameSync(`${path}.part.mp4`, path);
  return path;
}

const path = await fourHours();
const editor = await launchHearing(words, 'Four hours of talk');
const { page } = editor.app;
page.setDefaultTimeout(300_000);
const session = await page.createCDPSession();
// With thread ticks, `TaskDuration` counts processor time and not elapsed time, so waiting costs
// nothing.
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
  // Style, layout and paint follow the act, so the second reading must wait for the end of the
  // frame.
  await frameEnd();
  return ((await metric('TaskDuration')) - before) * 1000;
}

async function cutByHand(from: number): Promise<number[]> {
  const times = [];
  for (let cut = 0; cut < TIMED_CUTS; cut++) {
    await page.$eval(TRANSCRIPT, selectWord, from + cut * 80);
    // The frame that shows the selection ends before the measuring starts, so only the key press
    // is charged.
    await frameEnd();
    times.push(await cost(() => page.keyboard.press('Delete')));
  }
  return times;
}

/**
 * Cuts one word in eighty, and times a few cuts before and after that. The transcript of a long clip can be edited only
 * while the clip is trimmed to its beginning.
 */
async function cutWords(): Promise<[first: number[], last: number[]]> {
  const { x, y } = await pointOn(page, TRIM_END);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(140, y, { steps: 2 });
  await page.mouse.up();
  // Words 40, 120 and so on up to 1160.
  const first = await cutByHand(40);
  // The remainder 40 takes in the words just cut by hand, so these 500 can replace the clip's
  // edits outright, starting from none.
  const seeded = transcriptWords(words).filter((_, i) => i % (WORD_COUNT / CUTS) === 40);
  await (await stageStores(page)).evaluate(
    ({ editor }, wordEdits) =>
      editor.setState(({ queue }) => ({ queue: queue.map((clip) => ({ ...clip, wordEdits })) })),
    setCut(EMPTY_EDITS, seeded, true),
  );
  // Starts at word 1200. These words have the remainder 0, so none of them is cut already, and
  // they lie after the last word reached, as `selectWord` scrolls only downwards.
  const last = await cutByHand(TIMED_CUTS * 80);
  // Undoes the trim, since the gestures timed next work on the whole clip.
  await page.click('button::-p-text(Whole clip)');
  return [first, last];
}

/** Runs in the page: scrolls on until the word is drawn, and clicks it. */
async function selectWord(list: Element, index: number): Promise<void> {
  // Looked up anew each time, as a word has an element only while it is drawn.
  const word = () => list.querySelector(`[data-word="${index}"]`);
  while (!word()) {
    // Goes down only, so callers must ask for words in rising order.
    list.scrollTop += 400;
    await new Promise(requestAnimationFrame);
  }
  for (const type of ['mousedown', 'mouseup']) word()!.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  // The Delete key that follows goes to whatever has the focus.
  (list as HTMLElement).focus();
}

async function heapMb(): Promise<string> {
  // Collects garbage first, so that the figure shows what is still held and not what is merely
  // waiting to be freed.
  await session.send('HeapProfiler.collectGarbage');
  return `${((await metric('JSHeapUsedSize')) / 1e6).toFixed(1)} MB, ${await metric('Nodes')} nodes`;
}

try {
  await page.setViewport({ width: 1920, height: 1080 });
  await openInEdit(editor.app, path);

  const opens = [];
  for (let i = 0; i < 5; i++) {
    await page.click('[role=tab]::-p-text(Videos)');
    // Finds the tab before the measuring starts; a click by selector inside `cost` would charge
    // the search too.
    const { x, y } = await pointOn(page, '[role=tab]::-p-text(Transcript)');
    opens.push(await cost(() => page.mouse.click(x, y).then(frameEnd)));
  }
  report('open the transcript', opens, 300);

  const cuts = await cutWords();
  report('cut a word', cuts.flat(), 50);
  // Medians of the 15 cuts before the seeding and of the 15 after it. A ratio of 2 means that a
  // cut costs twice as much once 500 are there.
  const [first, last] = cuts.map((times) => percentile(times, 0.5));
  console.log(`${'the last cuts against the first'.padEnd(36)} ${(last! / first!).toFixed(2)} (at most 2)`);
  console.log(`finished length: ${await page.$eval('[data-clock] span', (total) => total.textContent)}`);

  const at = await pointOn(page, RULER);
  report('scrub, all in view', await whileDragging(page, RULER, [-800, 800], frameCosts));
  report('drag a piece’s edge, all in view', await whileDragging(page, TRIM_END, [-800, -20], frameCosts));
  report('zoom in and out', await frameCosts(page, { frames: FRAMES - 1, at, wheel: 30 }));
  // Zooms in without timing it, to set the scale for the figures that follow until Fit is clicked.
  await page.evaluate(perform, { frames: 16, at, wheel: 99 });
  report('scrub, zoomed in', await whileDragging(page, RULER, [-800, 800], frameCosts));
  report(
    'drag a cut’s edge',
    await whileDragging(page, `${DOCK} [aria-label^="Cut end"]`, [-3, 3], frameCosts),
  );

  await page.click('[aria-label=Play]');
  report('play', await frameCosts(page, { frames: 2 * FRAMES }));
  await page.click('[aria-label=Pause]');

  await page.click('button::-p-text(Fit)');
  // Five readings in all, one before the scrubbing and one after each quarter; growth from one to
  // the next is memory that scrubbing keeps.
  const heaps = [await heapMb()];
  for (let quarter = 0; quarter < 4; quarter++) {
    // A quarter of the scrubbing, in milliseconds: 8 s make four rounds of 2000 ms. A drag under
    // way is finished first, so a round may run over.
    for (const startedAt = Date.now(); Date.now() - startedAt < SCRUB_SEC * 250; )
      await whileDragging(page, RULER, [-900, 900], (_, gesture) => page.evaluate(perform, gesture));
    heaps.push(await heapMb());
  }
  console.log(`memory over ${SCRUB_SEC} s of scrubbing: ${heaps.join(' → ')}`);
} finally {
  await editor.close();
}
