// A long shoot: how exact and how fast the sync is, how long a re-cut takes, and whether memory grows with the length.
// TESSARY_SHOOT_MINUTES (5 or more) sets the length; an hour of footage takes some minutes to make.
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createFfmpeg } from '../../engine/ffmpeg/ffmpeg.ts';
import { fileSecAt, placedFiles } from '../../engine/multicam/placement.ts';
import type { ShootPlan } from '../../engine/multicam/shootPlan.ts';
import { SCORE_SEC } from '../../engine/multicam/speakers/sights.ts';
import { createPassTimer } from '../../engine/protocol/passTimer.ts';
import type { MulticamJob } from '../../shared/records/multicam.ts';
import { cpuOf, shootPasses, talkerShownShare } from '../drivers/passes/shootPasses.ts';
import { recordedAt } from '../fixtures/conversation.ts';
import { MASTER_STARTS_SEC, makeShoot, type Shoot } from '../fixtures/shoot.ts';

/**
 * With `||`, an unset, empty, zero or unreadable value falls back to 15.
 */
const MINUTES = Number(process.env.TESSARY_SHOOT_MINUTES) || 15;
const folder = mkdtempSync(join(tmpdir(), 'tessary-speed-'));

/** A pass with the most memory that the engine held, in MB. */
async function measured(passes: ReturnType<typeof shootPasses>, pass: string, change?: Partial<MulticamJob>) {
  // Taken before the process is started, so its start-up is part of the wall time.
  const startedMs = performance.now();
  const { child, ended, lines } = await passes.start(pass, change);
  let mb = 0;
  // `VmHWM` is the kernel's own high-water mark, so a peak between two polls isn't lost; only
  // growth after the last poll is. It needs Linux's `/proc`.
  const watch = setInterval(() => {
    // After the exit there is no status to read, and the empty text then counts as 0, which leaves
    // the maximum as it was.
    const status = child.exitCode === null ? readFileSync(`/proc/${child.pid}/status`, 'utf8') : '';
    // The kernel reports kB: 524,288 becomes 512 MB.
    mb = Math.max(mb, Math.round(Number(/VmHWM:\s+(\d+)/.exec(status)?.[1] ?? 0) / 1024));
  }, 20);
  await ended;
  clearInterval(watch);
  // The last line tells how the pass ended: with a timing it succeeded, otherwise its message
  // becomes the error.
  const { timing, message } = lines.at(-1)!;
  if (!timing) throw new Error(message);
  return { sec: (performance.now() - startedMs) / 1000, cpuSec: cpuOf(timing), mb };
}

/** The least that any sync must do: every file's sound decoded to 8 kHz, side by side. */
async function decodeSound({ rig }: Shoot) {
  const timer = createPassTimer('decode');
  const ffmpeg = createFfmpeg({ engineHome: folder, signal: new AbortController().signal, timer });
  await Promise.all(
    rig.flat().map((path) => ffmpeg.run(['-vn', '-i', path, '-ac', '1', '-ar', '8000', '-f', 'null', '-'])),
  );
  return { sec: timer.now(), cpuSec: cpuOf(timer.timing()) };
}

/**
 * Compares the file time that the plan gives with the one that the fixture really recorded, at
 * both ends of each file, where an error in drift adds up most. The ends are clamped to the
 * master's span. `recordedAt` counts from the start of the shoot and not of the master, hence the
 * added start. The recordings must be in the order of the flattened rig.
 */
function worstOffsetMs({ recordings, rig }: Shoot, plan: ShootPlan): number {
  const misses = placedFiles(plan).flatMap((file) =>
    [Math.max(0, file.start), Math.min(plan.masterSpan.end, file.end)].map((sec) =>
      Math.abs(
        fileSecAt(file, sec) -
          recordedAt(recordings[rig.flat().indexOf(file.path)]!, sec + MASTER_STARTS_SEC),
      ),
    ),
  );
  return Math.max(...misses) * 1000;
}

/** A full analysis without the minutes of hearing and watching: three words a second, and mouths that follow them. */
function asAnalysed({ said }: Shoot, synced: ShootPlan): ShootPlan {
  // A turn of 2 s yields six words, a third of a second apart. Times move to the master's clock,
  // so words spoken before it started become negative and are dropped. Sorting is needed because
  // the turns of different speakers may overlap.
  const words = said
    .flatMap(({ speaker, start, end }) =>
      Array.from({ length: (end - start) * 3 }, (_, index) => start - MASTER_STARTS_SEC + index / 3).map(
        (at) => ({
          ...{ text: 'word', start: at, end: at + 0.3, speaker },
        }),
      ),
    )
    .filter(({ start }) => start >= 0)
    .sort((a, b) => a.start - b.start);
  // A low score for every camera at every step, so that only the words below raise one.
  const scores = synced.cameras.map(() =>
    new Array<number>(Math.ceil(synced.masterSpan.end / SCORE_SEC)).fill(0.05),
  );
  // Camera 0 is the wide one, so speaker 0 is in camera 1. `fill` truncates its bounds: a start at
  // step 12.7 sets step 12 alone, and one past the end sets nothing.
  for (const { start, speaker } of words)
    scores[speaker + 1]!.fill(0.9, start / SCORE_SEC, start / SCORE_SEC + 1);
  return { ...synced, words, scores: { ...scores } as never, stages: { transcribe: true, activity: true } };
}

try {
  // The short shoot runs first, then one five times as long, such as 3 and 15 minutes. Similar
  // memory figures for both mean that memory doesn't grow with the length.
  for (const minutes of [MINUTES / 5, MINUTES]) {
    const shoot = await makeShoot({ seconds: minutes * 60, height: 72, people: false });
    const work = join(folder, String(minutes));
    const passes = shootPasses(shoot.rig, work, { LUMVEX_THREADS: '4' });
    // The elements are awaited in order, so the sync is over before the decoding starts and the
    // two don't compete for the processor.
    const [sync, bare] = [await measured(passes, 'measure'), await decodeSound(shoot)];
    const synced = passes.plan(join(work, 'multicam.sync.json'));
    // The re-cut starts from this file, so it must be written first; the render then follows the
    // re-cut.
    writeFileSync(passes.planPath, JSON.stringify(asAnalysed(shoot, synced)));
    const recut = await measured(passes, 'recut', { reactions: true });
    const render = await measured(passes, 'render', { outputPath: join(work, 'master.mp4') });
    // Sync over bare decoding: 18 s against 12 s prints 1.50.
    const ratio = (key: 'sec' | 'cpuSec'): string => (sync[key] / bare[key]).toFixed(2);
    console.log(`${minutes} minutes of three cameras`);
    console.log(
      `  worst offset at either end of a file: ${worstOffsetMs(shoot, synced).toFixed(2)} ms (at most 2)`,
    );
    console.log(
      `  sync to decoding the sound: ${ratio('sec')} (at most 2); in processor time ${ratio('cpuSec')}`,
    );
    console.log(
      `  re-cut: ${recut.sec.toFixed(2)} s (an hour: at most 2), processor ${recut.cpuSec.toFixed(2)} s`,
    );
    console.log(
      `  talker or wide shown: ${(100 * talkerShownShare(shoot, passes.plan().shots)).toFixed(1)} %`,
    );
    console.log(`  the engine's memory: sync ${sync.mb} MB, re-cut ${recut.mb} MB, render ${render.mb} MB`);
  }
} finally {
  rmSync(folder, { recursive: true, force: true });
}
