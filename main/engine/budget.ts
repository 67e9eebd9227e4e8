import { cpus, totalmem } from 'node:os';
import { readOr } from '../../shared/general/readOr.ts';

const GIB = 2 ** 30;
const ENGINE_THREAD_FLOOR = 3;
const MATH_THREAD_VARS = [
  'OMP_NUM_THREADS',
  'VECLIB_MAXIMUM_THREADS',
  'OPENBLAS_NUM_THREADS',
  'MKL_NUM_THREADS',
] as const;

/** 0 stands for a number that can't be read, null for an unknown power source. */
export interface MachineFacts {
  cores: number;
  memBytes: number;
  onBattery: boolean | null;
}

export type DeviceTier = 'low' | 'mid' | 'high';

interface ResourceBudget {
  tier: DeviceTier;
  exportLanes: number;
  busyCores: number;
  analysisThreads: number;
  swEncodersPerEngine: number;
}

type Env = Record<string, string | undefined>;

export const machineFacts = (onBattery: () => boolean | null = () => null): MachineFacts => ({
  cores: readOr(() => cpus().length, 0),
  memBytes: readOr(totalmem, 0),
  onBattery: readOr(onBattery, null),
});

export function deviceTier({ cores, memBytes }: MachineFacts): DeviceTier {
  if ((memBytes > 0 && memBytes <= 8 * GIB) || (cores > 0 && cores <= 4)) return 'low';
  return memBytes >= 32 * GIB && cores >= 8 ? 'high' : 'mid';
}

export function exportConcurrency(facts: MachineFacts): number {
  const lanes = { low: 1, mid: 2, high: 4 }[deviceTier(facts)];
  return facts.onBattery === true ? Math.min(2, lanes) : lanes;
}

function busyCoresFor(cores: number): number {
  const known = cores > 0 ? cores : 4;
  return Math.max(1, known - (known >= 6 ? 2 : 1));
}

export function resourceBudget(facts: MachineFacts): ResourceBudget {
  const exportLanes = exportConcurrency(facts);
  const busyCores = busyCoresFor(facts.cores);
  return {
    tier: deviceTier(facts),
    exportLanes,
    busyCores,
    analysisThreads: Math.max(Math.min(ENGINE_THREAD_FLOOR, busyCores), Math.floor(busyCores / exportLanes)),
    swEncodersPerEngine: Math.max(1, Math.floor(Math.max(1, Math.floor(busyCores / 3)) / exportLanes)),
  };
}

export const maxPerfMode = (env: Env): boolean => env.LUMVEX_PERF_MODE === 'max';

/** The thread counts an engine gets; what the user set in the environment wins. */
export function resourceEnvFor(facts: MachineFacts, env: Env): Record<string, string> {
  if (maxPerfMode(env)) return {};
  const budget = resourceBudget(facts);
  const threads = env.LUMVEX_THREADS || String(budget.analysisThreads);
  return {
    LUMVEX_THREADS: threads,
    LUMVEX_SW_ENCODERS: env.LUMVEX_SW_ENCODERS || String(budget.swEncodersPerEngine),
    ...Object.fromEntries(MATH_THREAD_VARS.map((name) => [name, env[name] || threads])),
  };
}

export const formatBytes = (bytes: unknown): string =>
  typeof bytes === 'number' && Number.isFinite(bytes) ? `${(bytes / GIB).toFixed(1)}GB` : '?';
