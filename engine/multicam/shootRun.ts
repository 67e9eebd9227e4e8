import { clamp } from '../../shared/general/clamp.ts';
import { type ProbedSource, probeSource } from '../compose/plan/probeSource.ts';
import { runInPool } from '../compose/runInPool.ts';
import { createFfmpeg, type Ffmpeg } from '../ffmpeg/ffmpeg.ts';
import type { PassContext } from '../protocol/pass.ts';

/** Each stage's share of its run, and what the page says meanwhile. */
const STAGES = {
  ingest: { from: 0, to: 0.02, message: 'checking the cameras' },
  sync: { from: 0.02, to: 0.1, message: 'aligning the cameras by their sound' },
  transcribe: { from: 0.1, to: 0.55, message: "listening to what's said" },
  activity: { from: 0.55, to: 0.98, message: "finding who's speaking" },
  arbitrate: { from: 0.98, to: 1, message: 'cutting between angles' },
  render: { from: 0, to: 1, message: 'making the episode' },
} as const;

/** What the steps of a multi-camera pass share. */
export interface ShootRun extends PassContext {
  ffmpeg: Ffmpeg;
  /** Probes each file once. */
  probeAll(paths: readonly string[]): Promise<ProbedSource[]>;
  /** `done` is the fraction of the stage. */
  progress(stage: keyof typeof STAGES, done: number): void;
}

/** Does the work for each item, as many at once as the engine has threads. */
export const inParallel = <T>(
  { budget }: Pick<PassContext, 'budget'>,
  items: readonly T[],
  work: (item: T, othersFailed: AbortSignal) => Promise<void>,
): Promise<void> =>
  runInPool(items, { first: budget.threads, most: budget.threads, hasFreeCore: async () => true }, work);

export function openShootRun(context: PassContext): ShootRun {
  const ffmpeg = createFfmpeg(context);
  const probed = new Map<string, ProbedSource>();
  let told = '';
  return {
    ...context,
    ffmpeg,
    async probeAll(paths) {
      const unknown = [...new Set(paths)].filter((path) => !probed.has(path));
      await inParallel(
        context,
        unknown,
        async (path) => void probed.set(path, await probeSource(path, ffmpeg)),
      );
      return paths.map((path) => probed.get(path)!);
    },
    progress(stage, done) {
      const { from, to, message } = STAGES[stage];
      const pct = Math.floor((from + (to - from) * clamp(done, 0, 1)) * 200) / 200;
      if (told !== `${stage} ${pct}`) context.emit.stage(stage, pct, message);
      told = `${stage} ${pct}`;
    },
  };
}
