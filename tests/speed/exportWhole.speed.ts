// An export from the page's request to its "done", with words and framing given, against the bare limit, and against
// the ffmpeg command that one would write by hand for the same video. In the look that every project begins with, and in
// one whose words pop, which has the most pictures to draw.
import { setTimeout as wait } from 'node:timers/promises';
import { median } from '../../shared/framing/median.ts';
import { TEMPLATES } from '../../shared/looks/builtInLooks.ts';
import { wm0 } from '../../shared/looks/defaultLooks.ts';
import { bareLimit, handWritten, heavyJob, makeFootage } from '../drivers/heavyExport.ts';
import { openPaidRuns } from '../drivers/window/paidRuns.ts';

/** The most that a later export and the first after a start may cost. */
const STYLES = [
  { name: 'Studio', later: 1.12, first: 1.2 },
  { name: 'Heavy', later: 1.2, first: 1.3 },
];
/** The first also starts the hidden browser. */
const ROUNDS = 3;
const SOURCE_SEC = 60;
/** Less the cuts. */
const OUTPUT_SEC = 54;
/** How soon somebody has chosen where to save: the page announces the export when it asks. */
const CHOOSING_MS = 2000;

const SAID = 'most people never ask for more money and nobody ever tells them why'.split(' ');
/** Each lights up in its turn. */
const words = Array.from({ length: 150 }, (_, i) => ({
  ...{ text: SAID[i % SAID.length]!, start: i * 0.4, end: i * 0.4 + 0.3 },
}));

await makeFootage();
const { api: _, outputDir: __, outputPath: ___, ...job } = heavyJob(SOURCE_SEC);
const byHand: number[] = [];
for (const { name, ...most } of STYLES) {
  const { caption: captions } = TEMPLATES.find((template) => template.name === name)!.config;
  const ratios: number[] = [];
  await using runs = await openPaidRuns();
  for (let round = 0; round < ROUNDS; round++) {
    await runs.app().page.evaluate(() => window.lumvexExtras.prepareExport());
    await wait(CHOOSING_MS);
    const startedAt = performance.now();
    const since = (): number => (performance.now() - startedAt) / 1000;
    const run = await runs.export({
      ...job,
      words,
      captions: { ...job.captions, ...captions },
      watermark: wm0(),
    });
    const reached: number[] = [];
    for (const stage of ['overlay-render', 'composite', 'its end']) {
      await run.reaches(stage);
      reached.push(since());
    }
    const [end] = await run.endings();
    if (end?.type !== 'done') throw new Error(`The export failed: ${JSON.stringify(end)}`);
    const bare = await bareLimit(OUTPUT_SEC);
    ratios.push(reached.at(-1)! / bare.sec);
    const [planned, drawn, done] = reached.map((sec) => sec.toFixed(1));
    console.log(
      `  ${name}: planned at ${planned} s, drawn at ${drawn} s, done at ${done} s; bare limit ${bare.sec.toFixed(1)} s`,
    );
    if (round > 0) byHand.push((await handWritten(SOURCE_SEC, words)).sec / bare.sec);
  }
  const [first, ...later] = ratios;
  console.log(
    `${name}, the first export after a start to the bare limit: ${first!.toFixed(2)} (at most ${most.first})`,
  );
  console.log(
    `${name}, a later export to the bare limit: ${median(later).toFixed(2)} (at most ${most.later})`,
  );
}
console.log(`the command written by hand to the bare limit: ${median(byHand).toFixed(2)}`);
