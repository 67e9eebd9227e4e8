import { isAnalysisComplete } from '../../../../shared/multicam/cameras.ts';
import { MULTICAM_QUOTE_STAGE } from '../../../../shared/multicam/limits.ts';
import {
  longerThanQuotedSec,
  RECUT_PLAN_UNREADABLE,
  slowZoomRefusal,
} from '../../../../shared/multicam/messages.ts';
import type { EngineEvent } from '../../../../shared/records/engineEvent.ts';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import { cutSettingsKey } from '../../../lib/multicam/cutSettings.ts';
import { log } from '../../../lib/multicam/log.ts';
import { inTime, readAnalysis } from '../../../lib/multicam/runs/askHost.ts';
import { RESULT_UNREADABLE } from '../../../lib/multicam/runs/runTexts.ts';
import { appendStage } from '../../../lib/runs/stages.ts';
import { useAuth } from '../../account/useAuth.ts';
import { handBackFailed } from '../../runs/endJob.ts';
import { type Context, watchRig } from '../context.ts';
import { NO_PLAN, NO_RUN, restingStatus } from '../multicamState.ts';
import { keepSound, setAnalysis } from '../plan.ts';
import { renderDone } from './episode.ts';
import { onLongerThanPriced } from './longerThanPriced.ts';
import { NOT_QUIET, startPreviewsRun } from './quietRuns.ts';
import { analyseInFullFirst, renderOwed } from './render.ts';
import { dropOwedRender, reportFailure } from './stopRuns.ts';

type ErrorEvent = Extract<EngineEvent, { type: 'error' }>;

function logUnreadable({ get }: Context, plan: MulticamAnalysis | null): void {
  log.error('[LMX-MC-6102] analysis finished but its result could not be read', {
    cameras: get().cameras.length,
    read: plan ? 'no cut in it' : 'nothing',
  });
}

/** What the failure of any run writes. A rig whose saved analysis the engine can't read is charged next time. */
function failure({ memory }: Context, { runId, stage, message }: ErrorEvent) {
  const isRecut = stage === 'recut';
  if (isRecut && memory.recutLaunch?.runId === runId && message.includes(RECUT_PLAN_UNREADABLE))
    memory.paidNextFor = memory.recutLaunch.key;
  return {
    ...NO_RUN,
    // After a failed re-cut no plan matches the style.
    ...(isRecut && NO_PLAN),
    error: message,
    failedStage: stage,
    failedRunId: runId,
    refunded: null,
    pendingToClips: false,
  };
}

async function onError(context: Context, event: ErrorEvent): Promise<void> {
  const { get, set, memory } = context;
  const { runId, stage, message } = event;
  const { jobId, status, analysis, pendingToClips } = get();
  const followedFullAnalysis = memory.fullFirst === runId;
  memory.fullFirst = null;

  const trueSec = stage === MULTICAM_QUOTE_STAGE ? longerThanQuotedSec(message) : null;
  if (trueSec !== null) return onLongerThanPriced(context, runId, trueSec);

  const refusedSlowZoom = status === 'rendering' && slowZoomRefusal(message);
  if (refusedSlowZoom && !followedFullAnalysis) {
    set({ ...NO_RUN, pct: 0, message: '', status: restingStatus(analysis) });
    return analyseInFullFirst(context);
  }
  if (refusedSlowZoom) log.warn('the render refused the slow zoom after the full analysis', { runId });

  const forExport = memory.pendingExport !== null;
  memory.pendingExport = null;
  memory.failedToClips = !refusedSlowZoom && !forExport && pendingToClips;
  set({
    ...failure(context, event),
    status: 'error',
    failedStage: refusedSlowZoom ? 'restyle' : forExport ? 'export' : stage,
    runFailedStage: stage,
  });
  const refunded = jobId && (await handBackFailed(jobId, stage || 'multicam'));
  if (refunded && get().failedRunId === runId) set({ refunded });
}

async function analysisDone(context: Context, runId: string): Promise<void> {
  const { get, set, memory } = context;
  const isRenderOwed = memory.fullFirst === runId;
  const previews = memory.previewsOwed?.runId === runId ? memory.previewsOwed : null;
  memory.fullFirst = null;
  memory.previewsOwed = null;
  memory.renderLaunching = isRenderOwed;
  if (get().jobId) void useAuth.getState().refresh();
  // An owed render counts as launching while its plan is read, so that no press slips in between.
  set({ ...NO_RUN, pct: 1, status: 'ready', ...(isRenderOwed && { launching: true }) });

  const swapped = watchRig(context);
  const plan = await (isRenderOwed ? inTime(readAnalysis(get()), null) : readAnalysis(get()));
  const isWanted = !swapped() && !get().runId;
  const landed = isWanted && isAnalysisComplete(plan) ? plan : null;
  if (landed) {
    setAnalysis(context, landed);
    await keepSound(context);
  } else if (isWanted) {
    logUnreadable(context, plan);
    set({ error: RESULT_UNREADABLE, status: restingStatus(get().analysis) });
  }

  if (isRenderOwed) {
    memory.renderLaunching = false;
    set({ launching: false });
    await (landed ? renderOwed(context, landed) : dropOwedRender(context));
  } else if (landed && previews) await startPreviewsRun(context, landed, previews);
}

async function quietEvent(context: Context, event: EngineEvent): Promise<void> {
  const { get, set, memory } = context;
  const run = memory.liveRun;
  if (!run || (event.type !== 'error' && event.type !== 'done')) return;
  clearTimeout(memory.quietWatchdog);
  if (event.type === 'error') {
    memory.liveRun = null;
    const status = event.stage === 'recut' ? 'idle' : get().status;
    return set({ ...failure(context, event), ...NOT_QUIET, restyleDeclined: run.key, status });
  }

  // `quietRun` stays set until the result is read, so that nothing else starts meanwhile.
  set({ runId: null });
  const plan = await inTime(readAnalysis(get()), null);
  // Every change of the rig forgets the quiet run.
  if (memory.liveRun !== run) return;
  memory.liveRun = null;
  if (!isAnalysisComplete(plan)) {
    logUnreadable(context, plan);
    return set({ ...NOT_QUIET, restyleDeclined: run.key, error: RESULT_UNREADABLE });
  }
  setAnalysis(context, plan);
  const recorded = get().shownCutKey;
  const wouldLoop = recorded !== run.key && cutSettingsKey(get()) === run.key;
  if (wouldLoop)
    log.warn('the engine recorded another cut style than it was sent; not re-cutting again', {
      sent: run.key,
      recorded,
    });
  set({ ...NOT_QUIET, ...(wouldLoop && { restyleDeclined: run.key }) });
  await keepSound(context);
}

async function takeEvent(context: Context, event: EngineEvent): Promise<void> {
  const { quietRun, status, stageLog } = context.get();
  if (quietRun) await quietEvent(context, event);
  else if (event.type === 'error') await onError(context, event);
  else if (event.type === 'done')
    await (status === 'rendering'
      ? renderDone(context, event.outputs[0])
      : analysisDone(context, event.runId));
  else if (event.type === 'stage')
    context.set({
      pct: event.pct,
      message: event.message ?? '',
      stageLog: appendStage(stageLog, event.stage, Date.now()),
    });
}

export function runEvents(context: Context) {
  const owns = (runId: string): boolean => runId !== '' && runId === context.get().runId;
  return {
    owns,
    onEvent(event: EngineEvent): void {
      if (owns(event.runId))
        takeEvent(context, event).catch((error: unknown) => reportFailure(context, error));
    },
  };
}
