import { together } from './together.ts';

export interface Workers {
  /** How many workers start at once. */
  first: number;
  /** The upper limit. Further workers start one by one whenever a core is free. */
  most: number;
  /** Measures briefly whether a core is idle. */
  hasFreeCore: () => Promise<boolean>;
}

/** Does the work for each item, in their order and some side by side. The first failure stops all of it. */
export async function runInPool<T>(
  items: readonly T[],
  { first, most, hasFreeCore }: Workers,
  work: (item: T, othersFailed: AbortSignal) => Promise<void>,
): Promise<void> {
  const waiting = [...items];
  let lastJoined: Promise<unknown> = Promise.resolve();
  const worker = (index: number) => async (othersFailed: AbortSignal) => {
    const isNeeded = (): boolean => waiting.length > 0 && !othersFailed.aborted;
    if (index >= first) {
      lastJoined = lastJoined.then(async () => {
        while (isNeeded() && !(await hasFreeCore()));
      });
      await lastJoined;
    }
    while (isNeeded()) await work(waiting.shift()!, othersFailed);
  };
  await together(Array.from({ length: most }, (_, index) => worker(index)));
}
