import { clamp } from '../../../shared/general/clamp.ts';
import type { RunStatus } from './runStatus.ts';

/** A running item never shows as finished before its run says so. */
const RUNNING_PCT_CAP = 0.99;

interface BatchItem {
  id: string;
  status: RunStatus;
}

export const countStatus = (items: readonly Pick<BatchItem, 'status'>[], wanted: RunStatus): number =>
  items.filter(({ status }) => status === wanted).length;

/** The ids of the first queued items, as many as there are free lanes. */
export const nextToStart = (items: readonly BatchItem[], concurrency: number): string[] =>
  items
    .filter(({ status }) => status === 'queued')
    .slice(0, Math.max(0, concurrency - countStatus(items, 'running')))
    .map(({ id }) => id);

export const isUnfinished = ({ status }: Pick<BatchItem, 'status'>): boolean =>
  status === 'queued' || status === 'running';

export const isBatchComplete = (items: readonly Pick<BatchItem, 'status'>[]): boolean =>
  items.length > 0 && !items.some(isUnfinished);

export const runningPct = (pct: number): number =>
  Number.isFinite(pct) ? clamp(pct, 0, RUNNING_PCT_CAP) : 0;
