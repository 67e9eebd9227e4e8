import { clamp } from '../../../shared/general/clamp.ts';
import type { TimePair } from '../../../shared/records/people.ts';
import { roundMs, type Span, secondsOf } from '../../../shared/records/time.ts';
import { mouthActivity } from '../../framing/mouthActivity.ts';
import { STEP_SEC } from '../../framing/steps.ts';
import type { Scan } from '../../scan/scan.ts';
import { scanVideo } from '../../scan/scanVideo.ts';
import { fileSecAt, masterSecAt, type PlacedFile, placedFiles } from '../placement.ts';
import type { FaceStats, ShootPlan, SubjectPoint } from '../shootPlan.ts';
import { inParallel, type ShootRun } from '../shootRun.ts';
import { SCORE_SEC, UNSEEN } from './sights.ts';
import { speakersOf, spokenBy, startingIn, turnsOf } from './turns.ts';

/** Scanned at once; a scan holds every face of every sample. */
const CHUNK_SEC = 900;
const WINDOW_SEC = 1.5;
/** The windows of all cameras together are about this share of the master, which keeps them cheaper than hearing it. */
const SAMPLED_SHARE = 0.025;
const WINDOWS_PER_SPEAKER = { least: 2, most: 8 };
/** A speaker with less of a part's talk isn't worth windows of their own. */
const LEAST_TALK_SHARE = 0.02;

const hundredths = (value: number): number => Math.round(value * 100) / 100;

/** The face with the liveliest mouth in one `SCORE_SEC`. */
interface Moment {
  motion: number;
  x: number;
  y: number;
}

/** Gathers the scans of one camera on the master's clock. */
function createWatch() {
  const moments = new Map<number, Moment>();
  let [frames, faces, heights, framesWithFace] = [0, 0, 0, 0];
  return {
    moments,
    faceStats: (): FaceStats => [
      hundredths(faces / Math.max(1, frames)),
      hundredths(heights / Math.max(1, framesWithFace)),
      Math.round(frames),
    ],
    add(file: PlacedFile, { sightings, shots, sampleFps }: Scan): void {
      const largest = new Map<number, number>();
      for (const [{ samples, shot }, activity] of mouthActivity(sightings, shots)) {
        for (const { t, x, y, h } of samples) {
          largest.set(t, Math.max(h, largest.get(t) ?? 0));
          const motion = activity[Math.floor((t - shots[shot]!.start) / STEP_SEC)] ?? UNSEEN;
          const step = Math.floor(masterSecAt(file, t) / SCORE_SEC);
          if (motion > (moments.get(step)?.motion ?? UNSEEN - 1)) moments.set(step, { motion, x, y });
        }
        faces += samples.length;
      }
      frames += secondsOf(shots) * sampleFps;
      framesWithFace += largest.size;
      for (const height of largest.values()) heights += height;
    },
  };
}

/** Scans these stretches of the master in every camera that has picture there. */
async function watch(
  run: ShootRun,
  plan: ShootPlan,
  stretches: readonly Span[],
  onProgress: (done: number) => void,
) {
  const files = placedFiles(plan);
  const sources = await run.probeAll(files.map(({ path }) => path));
  const chunks = files.flatMap((file, index) =>
    Array.from({ length: Math.ceil(plan.masterSpan.end / CHUNK_SEC) }, (_, chunk) => {
      const [from, to] = [
        Math.max(file.start, chunk * CHUNK_SEC),
        Math.min(file.end, (chunk + 1) * CHUNK_SEC),
      ];
      const spans = stretches
        .map(({ start, end }) => ({ start: Math.max(start, from), end: Math.min(end, to) }))
        .filter(({ start, end }) => end > start)
        .map(({ start, end }) => ({ start: Math.max(0, fileSecAt(file, start)), end: fileSecAt(file, end) }));
      return { file, source: sources[index]!, spans, seenSec: 0 };
    }).filter(({ spans }) => spans.length > 0),
  );
  const totalSec = secondsOf(chunks.flatMap(({ spans }) => spans));
  const watches = plan.cameras.map(createWatch);
  // A scan of a few windows can't keep all threads busy, so such scans run side by side and share them.
  const isBrief = chunks.every(({ spans }) => spans.every(({ start, end }) => end - start < 2 * WINDOW_SEC));
  const atOnce = isBrief ? clamp(chunks.length, 1, run.budget.threads) : 1;
  const threads = Math.floor(run.budget.threads / atOnce);
  await inParallel({ budget: { ...run.budget, threads: atOnce } }, chunks, async (chunk) => {
    const scan = await scanVideo(chunk.source, chunk.spans, {
      ffmpeg: run.ffmpeg,
      threads,
      onProgress(done) {
        chunk.seenSec = done * secondsOf(chunk.spans);
        onProgress(chunks.reduce((sum, { seenSec }) => sum + seenSec, 0) / totalSec);
      },
    });
    watches[chunk.file.camera]!.add(chunk.file, scan);
  });
  return watches;
}

const byCamera = <T>(values: readonly T[]): Record<string, T> => Object.fromEntries(values.entries());

/** The full analysis: every second of every camera. */
export async function watchInFull(run: ShootRun, plan: ShootPlan, onProgress: (done: number) => void) {
  const watches = await watch(run, plan, [plan.masterSpan], onProgress);
  const length = Math.ceil(plan.masterSpan.end / SCORE_SEC);
  const pointsOf = (moments: ReadonlyMap<number, Moment>): SubjectPoint[] =>
    [...moments]
      .filter(([step]) => step % 2 === 0)
      .sort((a, b) => a[0] - b[0])
      .map(([step, { x, y }]) => [step * SCORE_SEC, hundredths(x), hundredths(y)]);
  return {
    scores: byCamera(
      watches.map(({ moments }) =>
        Array.from({ length }, (_, step) => hundredths(moments.get(step)?.motion ?? UNSEEN)),
      ),
    ),
    subjects: byCamera(watches.map(({ moments }) => pointsOf(moments))),
    faceStats: watches.map(({ faceStats }) => faceStats()),
    sampled: undefined,
  };
}

/** For each speaker of each part a few windows in the middle of fluent talk, spread over the part. */
function sampleWindows({ words, masterSpan, sessions, cameras }: ShootPlan): Span[] {
  const windows = (sessions ?? [masterSpan]).flatMap((part) => {
    const turns = turnsOf(startingIn(words, part), 0.4);
    const speakers = speakersOf(turns).filter(
      (one) => secondsOf(spokenBy(turns, one)) >= LEAST_TALK_SHARE * secondsOf(turns),
    );
    const affordable = (SAMPLED_SHARE * secondsOf([part])) / (WINDOW_SEC * cameras.length * speakers.length);
    const count = Math.min(
      WINDOWS_PER_SPEAKER.most,
      Math.max(WINDOWS_PER_SPEAKER.least, Math.floor(affordable)),
    );
    return speakers.flatMap((speaker) => {
      const own = spokenBy(turns, speaker);
      const perSlot = Math.ceil(own.length / count);
      return Array.from({ length: Math.ceil(own.length / perSlot) }, (_, slot) => {
        const { start, end } = own
          .slice(slot * perSlot, (slot + 1) * perSlot)
          .reduce((longest, turn) => (secondsOf([turn]) > secondsOf([longest]) ? turn : longest));
        const spare = Math.max(0, end - start - WINDOW_SEC) / 2;
        return { start: roundMs(start + spare), end: roundMs(end - spare) };
      });
    });
  });
  const long = windows.filter(({ start, end }) => end - start >= SCORE_SEC).sort((a, b) => a.start - b.start);
  // Without any talk the faces still tell which camera is the wide one.
  return long.length > 0
    ? long
    : [{ start: masterSpan.end / 2, end: Math.min(masterSpan.end, masterSpan.end / 2 + WINDOW_SEC) }];
}

/** The fast cut: only a few windows for each speaker. */
export async function watchSamples(run: ShootRun, plan: ShootPlan, onProgress: (done: number) => void) {
  const spans = sampleWindows(plan);
  const watches = await watch(run, plan, spans, onProgress);
  const windows = spans.map(({ start, end }): TimePair => [start, end]);
  const cameras = watches.map(({ moments, faceStats }) => {
    const scores = spans.map(({ start, end }) => {
      const seen = [...moments].filter(
        ([step, { motion }]) => motion !== UNSEEN && (step + 1) * SCORE_SEC > start && step * SCORE_SEC < end,
      );
      return seen.length > 0
        ? hundredths(seen.reduce((sum, [, { motion }]) => sum + motion, 0) / seen.length)
        : UNSEEN;
    });
    return { scores, windows, faceStats: faceStats() };
  });
  // The cut writes its own wide camera here.
  return { sampled: { version: 1 as const, wide: 0, cameras: byCamera(cameras) } };
}
