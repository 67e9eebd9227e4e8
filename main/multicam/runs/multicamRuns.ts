import type { EngineEvent } from '../../../shared/records/engineEvent.ts';

export interface MulticamRun {
  runId: string;
  /** To the window that asked last. */
  send: (event: EngineEvent) => void;
  /** The backend job that pays for it. */
  jobId?: string;
  /** A measurement gives way to everything else, and writes no plan. */
  isMeasurement?: true;
}

/** Which run owns each work folder: two analyses in one would overwrite each other's plan. */
export function createMulticamRuns() {
  const claims = new Map<string, MulticamRun>();
  return {
    get: (folder: string): MulticamRun | undefined => claims.get(folder),
    claim: (folder: string, run: MulticamRun): void => void claims.set(folder, run),
    /** Whether the run still held a folder. */
    release(runId: string): boolean {
      const [folder] = [...claims].find(([, run]) => run.runId === runId) ?? [];
      return folder !== undefined && claims.delete(folder);
    },
    planRunLive: (folder: string): boolean => claims.has(folder) && !claims.get(folder)?.isMeasurement,
  };
}

export type MulticamRuns = ReturnType<typeof createMulticamRuns>;
