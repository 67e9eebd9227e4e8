import type { ChildProcess } from 'node:child_process';
import { BoundedMap } from '../../shared/general/boundedMap.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import type { RunEnding } from '../../shared/records/runEnding.ts';
import { killTree } from './killTree.ts';

/** Every run of the host by its id: what to stop, and whose token reservation to hand back. */
export interface Runs {
  readonly running: Map<string, ChildProcess>;
  readonly cancelled: Set<string>;
  readonly cancelHooks: Map<string, () => void>;
  /** Runs that hold a backend reservation, from before their first pass to the end of their last. */
  readonly liveRuns: Map<string, ApiBlock>;
  /** Jobs of which a page has heard that they have no run: it has handed their tokens back. */
  readonly givenUp: Set<string>;
  /** The files that exports are writing. */
  readonly destinations: Set<string>;
  /** The next number of "run-<n>" and "measure-<n>". */
  nextNumber(): number;
  cancelRender(runId: string): void;
  cancelAllRuns(): void;
  /** A run for this backend job begins; the answer is called with its ending. */
  awaitEnding(jobId: string): (ending: RunEnding) => void;
  /** How the job's run ended, as soon as it has; null for a job that has had no run here. */
  endingOf(jobId: string): Promise<RunEnding> | null;
  heldReservations(): ApiBlock[];
  onErrorPassClosed(listener: (runId: string) => void): () => void;
  errorPassClosed(runId: string): void;
}

export function createRuns(): Runs {
  const running = new Map<string, ChildProcess>();
  const cancelled = new Set<string>();
  const cancelHooks = new Map<string, () => void>();
  const liveRuns = new Map<string, ApiBlock>();
  const settledListeners = new Set<(runId: string) => void>();
  const endings = new BoundedMap<string, Promise<RunEnding>>(256);
  let runCounter = 0;

  const cancelRender = (runId: string): void => {
    cancelled.add(runId);
    const child = running.get(runId);
    if (child) killTree(child);
    running.delete(runId);
    cancelHooks.get(runId)?.();
  };

  return {
    running,
    cancelled,
    cancelHooks,
    liveRuns,
    givenUp: new Set(),
    destinations: new Set(),
    nextNumber: () => ++runCounter,
    cancelRender,
    cancelAllRuns() {
      for (const runId of new Set([...running.keys(), ...liveRuns.keys()])) cancelRender(runId);
    },
    awaitEnding(jobId) {
      let tell: (ending: RunEnding) => void;
      endings.set(
        jobId,
        new Promise((resolve) => {
          tell = resolve;
        }),
      );
      return (ending) => tell(ending);
    },
    endingOf: (jobId) => endings.get(jobId) ?? null,
    heldReservations: () =>
      [...liveRuns.values()]
        .filter(({ baseUrl, sessionToken, jobId }) =>
          [baseUrl, sessionToken, jobId].every((text) => typeof text === 'string' && text !== ''),
        )
        .map(({ baseUrl, sessionToken, jobId }) => ({ baseUrl, sessionToken, jobId })),
    onErrorPassClosed(listener) {
      settledListeners.add(listener);
      return () => settledListeners.delete(listener);
    },
    errorPassClosed(runId) {
      for (const listener of [...settledListeners]) {
        try {
          listener(runId);
        } catch {
          // One listener's failure is not the others'.
        }
      }
    },
  };
}
