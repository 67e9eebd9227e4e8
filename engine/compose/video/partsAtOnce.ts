import { cpus, totalmem } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import type { ThreadBudget } from '../../protocol/pass.ts';
import type { Workers } from '../runInPool.ts';
import type { Size } from './paneFilters.ts';

/** Memory that one part's ffmpeg needs, measured at 1080×1920. */
const BYTES_PER_PIXEL = 145;
/** Other exports and the editor itself need memory as well. */
const MEMORY_SHARE = 0.25;
const LOOK_MS = 100;
/** Processor ticks are coarse: a free core seldom shows as a whole one. */
const FREE_CORE = 0.75;

const ticks = (): { idle: number; all: number } =>
  cpus().reduce(
    (sum, { times }) => ({
      idle: sum.idle + times.idle,
      all: sum.all + Object.values(times).reduce((total, time) => total + time, 0),
    }),
    { idle: 0, all: 0 },
  );

/** How many processor cores no other process uses right now. */
export async function idleCores(): Promise<number> {
  const [before, ownBefore] = [ticks(), process.cpuUsage()];
  await wait(LOOK_MS);
  const [after, own] = [ticks(), process.cpuUsage(ownBefore)];
  const all = after.all - before.all;
  const ownMs = (own.user + own.system) / 1000;
  return all > 0 ? cpus().length * Math.min(1, (after.idle - before.idle + ownMs) / all) : 0;
}

/**
 * How many parts of a picture are made side by side, each on one core: the engine's share of the machine, and what
 * others leave idle. The engine runs at low priority, so whoever comes later still gets theirs.
 *
 * A machine that is mostly idle counts as wholly idle. What keeps its few cores busy is soon over, such as the next
 * standby's start, and a part that waited for them would end that much later, with all other cores idle.
 */
export const partsAtOnce = (
  { threads }: ThreadBudget,
  { width, height }: Size,
  { idle, cores = cpus().length, memory = totalmem() }: { idle: number; cores?: number; memory?: number },
): number => {
  const fit = Math.floor((memory * MEMORY_SHARE) / (width * height * BYTES_PER_PIXEL));
  const free = idle > cores / 2 ? cores : Math.round(idle);
  return Math.max(1, Math.min(Math.max(threads, free), fit));
};

export const workersFor = (budget: ThreadBudget, size: Size, idle: number): Workers => ({
  first: partsAtOnce(budget, size, { idle }),
  most: partsAtOnce(budget, size, { idle: cpus().length }),
  hasFreeCore: async () => (await idleCores()) >= FREE_CORE,
});

export interface Encoders extends Workers {
  /** How many threads each part's encoder has. */
  threads: number;
}

/** Of eight cores five parts: measured to be fastest, with three threads each. */
const PARTS_PER_CORE = 5 / 8;
const ENCODER_THREADS = 3;

/**
 * With the machine to itself, a picture is made in fewer parts than there are cores, and their encoders share the rest.
 * Each part takes almost a second of a core before its first frame, and the slowest of equal parts would end alone.
 */
export function encodersFor(budget: ThreadBudget, size: Size, idle: number): Encoders {
  const workers = workersFor(budget, size, idle);
  const cores = cpus().length;
  if (workers.first < cores) return { ...workers, threads: 1 };
  const parts = Math.ceil(cores * PARTS_PER_CORE);
  return { ...workers, first: parts, most: parts, threads: ENCODER_THREADS };
}
