import { together } from './together.ts';

export interface Workers {
  /** So many begin at once. */
  first: number;
  /** The others join one by one when a core is free: the export that took it may end long before this one. */
  most: number;
  /** Takes a moment's look at the machine. */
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
