/*
 * Routes the engine's events to the run the store currently owns, and settles that run when it
 * ends. An event passes only if its id is the store's runId, and is then handled for the run in
 * context.memory. A finished plan is read, shown and followed by the episode or the previews that
 * waited for it, while a finished render goes to renderDone. An error either leads into another
 * analysis or ends the run with its message and refund. The plan handlers await, so they compare
 * their run with memory.run again before going on.
 */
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
import { paidKeyOf } from '../../../lib/multicam/runs/pricing.ts';
import { RESULT_UNREADABLE } from '../../../lib/multicam/runs/runTexts.ts';
import { appendStage } from '../../../lib/runs/stages.ts';
import { useAuth } from '../../account/useAuth.ts';
import { handBackFailed } from '../../runs/endJob.ts';
import type { Context, PlanRun, Run } from '../context.ts';
import { NO_PLAN, NO_RUN, restingStatus } from '../multicamState.ts';
import { keepSound, setAnalysis } from '../plan.ts';
import { renderDone } from './episode.ts';
import { onLongerThanPriced } from './longerThanPriced.ts';
import { startPreviewsRun } from './quietRuns.ts';
import { analyseInFull, EXPORT_STAGE, renderOwed } from './render.ts';
import { isQuiet } from './startRun.ts';
import { reportFailure } from './stopRuns.ts';

type ErrorEvent = Extract<EngineEvent, { type: 'error' }>;

/** Shows the plan that a run has made. Answers it, unless it can't be read or isn't wanted any more. */
async function landPlan(context: Context, run: PlanRun, isHeld: boolean): Promise<MulticamAnalysis | null> {
  // Runs are compared by identity: beginRun puts a new object into memory.run and stopOwnedRun
  // puts null there, so either of them during the read makes this plan unwanted.
  const { get, set, memory } = context;
  const plan = await (isHeld ? inTime(readAnalysis(get()), null) : readAnalysis(get()));
  // Another run has started since, or the rig has changed.
  if (memory.run !== run) return null;
  // A held read that comes back as null ends here like an unreadable plan, so nothing is started
  // from it.
  if (!isAnalysisComplete(plan)) {
    log.error('[LMX-MC-6102] analysis finished but its result could not be read', {
      cameras: get().cameras.length,
      read: plan ? 'no cut in it' : 'nothing',
    });
    set({ restyleDeclined: run.cut, error: RESULT_UNREADABLE, status: restingStatus(get().analysis) });
    return null;
  }
  setAnalysis(context, plan);
  await keepSound(context);
  const { shownCutKey } = get();
  // A mismatch counts only while the settings are still those the run was sent. If the style
  // changed meanwhile, the difference is expected and a re-cut for it stays possible.
  if (shownCutKey !== run.cut && cutSettingsKey(get()) === run.cut) {
    const keys = { sent: run.cut, recorded: shownCutKey };
    log.warn('the engine recorded another cut style than it was sent; not re-cutting again', keys);
    set({ restyleDeclined: run.cut });
  }
  // keepSound was awaited, so a newer run may have taken over; null then keeps planDone from
  // starting a render or previews for the old one.
  return memory.run === run ? plan : null;
}

/** A run that makes a plan has ended: shows the plan, then starts what waited for it. */
async function planDone(context: Context, run: PlanRun): Promise<void> {
  const { get, set, memory } = context;
  const { episode, previews } = run;
  if (get().jobId) void useAuth.getState().refresh();
  const isHeld = isQuiet(run) || !!episode;
  // Nothing else may start until the plan is on screen that a quiet run has made, or that an episode waits for.
  set(isQuiet(run) ? { runId: null } : { ...NO_RUN, pct: 1, status: 'ready', launching: !!episode });
  const plan = await landPlan(context, run, isHeld);
  if (episode) set({ launching: false });
  if (memory.run === run) set(NO_RUN);
  if (plan && episode) await renderOwed(context, plan, episode);
  else if (plan && previews) await startPreviewsRun(context, plan, previews);
}

async function onError(context: Context, run: Run, { runId, stage, message }: ErrorEvent): Promise<void> {
  const { get, set, memory } = context;
  // Read before the state is reset, since NO_RUN clears the job id that the refund needs.
  const { jobId, status, analysis } = get();
  // For example, a run quoted at 120 seconds that proves to be 150 long gives 150 here, and
  // onLongerThanPriced decides how it goes on.
  const trueSec = stage === MULTICAM_QUOTE_STAGE ? longerThanQuotedSec(message) : null;
  if (trueSec !== null && run.kind !== 'render') return onLongerThanPriced(context, run, trueSec);

  const refusedSlowZoom = run.kind === 'render' && slowZoomRefusal(message);
  // A render's first refusal leads to the full analysis, whose episode comes back through
  // renderOwed as a follow-up. That flag ends the loop: a second refusal is reported as a failure.
  if (refusedSlowZoom && !run.isFollowUp) {
    set({ ...NO_RUN, pct: 0, message: '', status: restingStatus(analysis) });
    await analyseInFull(context, run.episode);
    return;
  }
  if (refusedSlowZoom) log.warn('the render refused the slow zoom after the full analysis', { runId });

  const isRecut = stage === 'recut';
  // The next analysis of a rig whose saved one the engine can't read is charged.
  if (isRecut && message.includes(RECUT_PLAN_UNREADABLE)) memory.paidNextFor = paidKeyOf(get());
  const isForFile = run.episode && run.episode !== 'clips';
  set({
    ...NO_RUN,
    // After a failed re-cut no plan matches the style.
    ...(isRecut && NO_PLAN),
    error: message,
    failedStage: refusedSlowZoom ? 'restyle' : isForFile ? EXPORT_STAGE : stage,
    failedRunId: runId,
    refunded: null,
    ...(isQuiet(run)
      ? { restyleDeclined: run.cut, status: isRecut ? 'idle' : status }
      : { status: 'error', runFailedStage: stage }),
  });
  const refunded = jobId && (await handBackFailed(jobId, stage || 'multicam'));
  // The refund was awaited, so it is shown only while the alert still belongs to this run.
  if (refunded && get().failedRunId === runId) set({ refunded });
}

async function takeEvent(context: Context, event: EngineEvent): Promise<void> {
  const { run } = context.memory;
  if (!run) return;
  if (event.type === 'error') await onError(context, run, event);
  else if (event.type === 'done')
    await (run.kind === 'render' ? renderDone(context, run, event.outputs[0]) : planDone(context, run));
  else if (event.type === 'stage' && !isQuiet(run))
    context.set({
      pct: event.pct,
      message: event.message ?? '',
      stageLog: appendStage(context.get().stageLog, event.stage, Date.now()),
    });
}

export function runEvents(context: Context) {
  // The empty id is excluded, so that an event without one can't match an empty runId in the
  // store.
  const owns = (runId: string): boolean => runId !== '' && runId === context.get().runId;
  return {
    owns,
    onEvent(event: EngineEvent): void {
      if (owns(event.runId))
        takeEvent(context, event).catch((error: unknown) => reportFailure(context, error));
    },
  };
}
