import { lumvex } from '../../../../bridge/client.ts';
import { errorText } from '../../../../shared/general/errorText.ts';
import { RECUT_JOB_ID } from '../../../../shared/multicam/limits.ts';
import type { MulticamJob } from '../../../../shared/records/multicam.ts';
import type { ApiBlock } from '../../../../shared/records/renderJob.ts';
import { api } from '../../../lib/api/api.ts';
import { type CutState, cutJobBase, fastCutFields } from '../../../lib/multicam/cutSettings.ts';
import { log } from '../../../lib/multicam/log.ts';
import { deferringEvents } from '../../../lib/runs/earlyEvents.ts';
import type { Context, Run } from '../context.ts';
import { type MulticamState, PRESSED } from '../multicamState.ts';

type AnalysisJob = Omit<MulticamJob, 'api'>;

/** A run that nobody pays for carries no credential. */
export const freeApi = (jobId: string): ApiBlock => ({ baseUrl: api.baseUrl, sessionToken: '', jobId });

/** `proxyless`: the cameras that play without a preview. A free run makes the previews at once. */
export const analysisJobOf = (state: CutState, proxyless: readonly number[], free: boolean): AnalysisJob => ({
  ...cutJobBase(state),
  ...(proxyless.length > 0 && { proxyless: [...proxyless] }),
  ...fastCutFields(state, proxyless, { free }),
});

/** It shows no progress. */
export const isQuiet = ({ kind }: Run): boolean => kind === 'recut' || kind === 'previews';

/** The store takes a run that has started. */
export function beginRun({ set, memory }: Context, run: Run, change?: Partial<MulticamState>): void {
  memory.run = run;
  set({
    ...change,
    runId: run.runId,
    quietRun: isQuiet(run),
    buildingPreviews: run.kind === 'previews',
    pendingToClips: run.episode === 'clips',
  });
}

/** What the start of a run changes that shows its progress. */
export const progressBegun = (): Partial<MulticamState> => ({
  ...PRESSED,
  pct: 0,
  error: null,
  message: '',
  stageLog: [],
  runStartedAt: Date.now(),
  failedStage: null,
  runFailedStage: null,
});

interface FreeRun {
  /** What the log calls it. */
  kind: 'run' | 'render';
  start(): Promise<string>;
  swapped(): boolean;
  /** Own the run here: its events that came before its id are routed right afterwards. */
  onStarted(runId: string): void;
}

/** False when the rig changed while the host started the run, which is then stopped. */
export const startFreeRun = ({ kind, start, swapped, onStarted }: FreeRun): Promise<boolean> =>
  deferringEvents(async () => {
    const runId = await start();
    const isWanted = !swapped();
    if (isWanted) onStarted(runId);
    else
      lumvex()
        .cancelRender(runId)
        .catch((error: unknown) =>
          log.warn(`could not stop a ${kind} launched for cameras no longer loaded`, {
            runId,
            why: errorText(error),
          }),
        );
    return isWanted;
  });

/** Cuts the saved work again, for free. */
export const startRecut = (job: AnalysisJob, run: Pick<FreeRun, 'swapped' | 'onStarted'>): Promise<boolean> =>
  startFreeRun({
    ...run,
    kind: 'run',
    start: () => lumvex().multicamAnalyze({ ...job, api: freeApi(RECUT_JOB_ID) }, { recut: true }),
  });
