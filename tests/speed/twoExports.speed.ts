// Two exports at once in the real app, against one alone: each should get half of the machine, both together should
// waste none of it, and the window should draw and be answered as if nothing were going on.
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { saidWords } from '../drivers/records/saidWords.ts';
import { openPaidRuns, type PaidRun } from '../drivers/window/paidRuns.ts';
import { INTERVIEW } from '../fixtures/interview.ts';
import { spokenFootage } from '../fixtures/spokenFootage.ts';

const SECONDS = 90;
const { path: input } = await spokenFootage({ seconds: SECONDS, frameRate: 30 });
/**
 * A word still being said at second 90 is dropped whole, as are all later ones, so no word passed
 * to an export ends after the footage does.
 */
const words = saidWords(INTERVIEW.join(' ')).filter(({ end }) => end < SECONDS);
const runs = await openPaidRuns();
const { page } = runs.app();

/**
 * Runs differ only in the name of their output, so their times can be compared and two at once
 * never share a file.
 */
const start = (name: string): Promise<PaidRun> =>
  runs.export({
    input,
    words,
    reframe: false,
    tighten: 'off',
    outputPath: join(runs.outputDir, `${name}.mp4`),
  });

/** Seconds from now to the run's end. */
async function timeOf(starting: Promise<PaidRun>): Promise<number> {
  // The clock starts at the call, not when the export was asked for, so pass the promise on at
  // once.
  const startedAt = performance.now();
  const run = await starting;
  await run.reaches('its end');
  const [ending] = await run.endings();
  // A failed run also ends, often early; without this its time would count as a fast export.
  if (ending?.type === 'error') throw new Error(ending.message);
  return (performance.now() - startedAt) / 1000;
}

const spread = (values: number[]): string => {
  // Sorts in place and rounds the position down: of 41 values, 0.5 takes index 20, 0.99 index 39
  // and 1 index 40. It needs at least one value.
  const at = (share: number) =>
    values.sort((a, b) => a - b)[Math.floor((values.length - 1) * share)]!.toFixed(0);
  return `median ${at(0.5)} ms, 99 in 100 within ${at(0.99)} ms, longest ${at(1)} ms`;
};

/** Prints how the window fared while the work ran. */
async function watchingWindow<T>(name: string, work: () => Promise<T>): Promise<T> {
  // The handle points to the live object in the page, which both loops go on filling while the
  // work runs here.
  const watch = await page.evaluateHandle(() => {
    const seen = { frames: [] as number[], answers: [] as number[], over: false };
    const timed = async (times: number[], step: () => Promise<unknown>, restMs: number) => {
      while (!seen.over) {
        const before = performance.now();
        await step();
        times.push(performance.now() - before);
        if (restMs > 0) await new Promise((resolve) => setTimeout(resolve, restMs));
      }
    };
    // With no rest, each frame is asked for right after the last, so a time is the gap between two
    // frames: about 17 ms at 60 Hz.
    void timed(seen.frames, () => new Promise(requestAnimationFrame), 0);
    // The rest of 50 ms comes after the time is taken and is not part of it.
    void timed(seen.answers, () => window.lumvex.outputDir(), 50);
    return seen;
  });
  const result = await work();
  // One call stops both loops and brings the lists over as a copy; a step still under way then
  // adds nothing to it.
  const { frames, answers } = await watch.evaluate((seen) => Object.assign(seen, { over: true }));
  console.log(`  ${name}: between frames ${spread(frames)}; the host answers: ${spread(answers)}`);
  return result;
}

try {
  await watchingWindow('at rest', () => wait(2000));
  // The first export opens the pages that draw the captions.
  await timeOf(runs.export({ input, words, reframe: false, trim: { start: 0, end: 1 } }));
  const alone = await watchingWindow('one export', () => timeOf(start('alone')));
  const together = await watchingWindow('two at once', () =>
    Promise.all([timeOf(start('a')), timeOf(start('b'))]),
  );
  const staggered = await watchingWindow('the second when the first is under way', async () => {
    const first = start('c');
    const second = first.then((run) => run.reaches('composite')).then(() => wait(500));
    // `d` is asked for only once the wait is over, so its time leaves out the head start of `c`.
    return Promise.all([timeOf(first), second.then(() => timeOf(start('d')))]);
  });
  // If one alone takes 30 s and one of two takes 57 s, this gives 1.90.
  const ratios = (times: number[]) => times.map((sec) => (sec / alone).toFixed(2)).join(' and ');
  console.log(`one export of ${SECONDS} s alone: ${alone.toFixed(1)} s`);
  console.log(`two at once, each to one alone: ${ratios(together)} (fair: both 2 or less)`);
  console.log(`the second started later, each to one alone: ${ratios(staggered)} (fair: both 2 or less)`);
} finally {
  await runs[Symbol.asyncDispose]();
}
