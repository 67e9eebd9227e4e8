import { rowFor, type StageDef, type StageLog, TERMINAL_STAGE_KEY } from './stages.ts';

type StageState = 'pending' | 'current' | 'done' | 'failed';

export interface StageRow extends StageDef {
  state: StageState;
  /** Whole seconds, or null for a row that has no time. */
  elapsedSec: number | null;
}

/** The checklist of a run: which rows are done, where it stands, and how long each took. */
export function stageRows(
  stages: readonly StageDef[],
  log: StageLog,
  nowMs: number,
  failedKey: string | null,
  finished: boolean,
): StageRow[] {
  const metAt = new Map<StageDef, number>();
  for (const { key, at } of log) {
    const row = rowFor(stages, key);
    if (row && !metAt.has(row)) metAt.set(row, at);
  }
  const current = [...metAt.keys()].at(-1);
  const currentIndex = current ? stages.indexOf(current) : -1;
  const failed = failedKey ? rowFor(stages, failedKey) : undefined;
  const endedAt = log.find(({ key }) => key === TERMINAL_STAGE_KEY)?.at;
  const complete =
    !failedKey &&
    current !== undefined &&
    currentIndex === stages.length - 1 &&
    (finished || endedAt !== undefined);

  const stateOf = (row: StageDef, index: number): StageState => {
    if (row === failed) return 'failed';
    if (!current || index > currentIndex) return 'pending';
    return index < currentIndex || complete ? 'done' : 'current';
  };

  return stages.map((row, index) => {
    const state = stateOf(row, index);
    const startedAt = metAt.get(row);
    if (state === 'pending' || startedAt === undefined) return { ...row, state, elapsedSec: null };
    const next = stages[index + 1];
    const until = (state === 'done' && next && metAt.get(next)) || (endedAt ?? nowMs);
    return { ...row, state, elapsedSec: Math.max(0, Math.floor((until - startedAt) / 1000 + 0.5)) };
  });
}

/** The key that marks the row where a run failed, also when no row answers to the failing stage itself. */
export function failedRowKey(
  stages: readonly StageDef[],
  log: StageLog,
  failedKey: string | null,
): string | null {
  if (!failedKey || rowFor(stages, failedKey)) return failedKey;
  return log.findLast(({ key }) => rowFor(stages, key))?.key ?? failedKey;
}
