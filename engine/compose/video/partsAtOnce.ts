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

/** How many processor cores nobody uses right now. */
export async function idleCores(): Promise<number> {
  const before = ticks();
  await wait(LOOK_MS);
  const after = ticks();
  const all = after.all - before.all;
  return all > 0 ? (cpus().length * (after.idle - before.idle)) / all : 0;
}

/**
 * How many parts of a picture are made side by side, each with one thread: the engine's share of the machine, and what
 * others leave idle. The engine runs at low priority, so whoever comes later still gets theirs.
 */
export const partsAtOnce = (
  { threads }: ThreadBudget,
  { width, height }: Size,
  { idle, memory = totalmem() }: { idle: number; memory?: number },
): number => {
  const fit = Math.floor((memory * MEMORY_SHARE) / (width * height * BYTES_PER_PIXEL));
  return Math.max(1, Math.min(Math.max(threads, Math.round(idle)), fit));
};

export const workersFor = (budget: ThreadBudget, size: Size, idle: number): Workers => ({
  first: partsAtOnce(budget, size, { idle }),
  most: partsAtOnce(budget, size, { idle: cpus().length }),
  hasFreeCore: async () => (await idleCores()) >= FREE_CORE,
});
