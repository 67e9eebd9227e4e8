import { isAnalysisComplete } from '../../../../shared/multicam/cameras.ts';
import { PLAN_UNREADABLE_IO, slowZoomRefusal } from '../../../../shared/multicam/messages.ts';
import type { MulticamAnalysis } from '../../../../shared/records/multicam.ts';
import {
  camerasNeedingPreview,
  cutSettingsKey,
  fastCutRig,
  recutPickFor,
  samePick,
} from '../../../lib/multicam/cutSettings.ts';
import { log } from '../../../lib/multicam/log.ts';
import { soundIndex } from '../../../lib/multicam/rig/cameraChecks.ts';
import { sameRig } from '../../../lib/multicam/rig/cameraRig.ts';
import { playableCameras, recutCheckOf } from '../../../lib/multicam/runs/askHost.ts';
import { paidKeyOf, probeRig } from '../../../lib/multicam/runs/pricing.ts';
import { NEEDS_PAID_ANALYSIS, RESTYLE_NEEDS_READ } from '../../../lib/multicam/runs/runTexts.ts';
import { stopPaidRun } from '../../runs/launchPaidRun.ts';
import { type Context, type OwedPreviews, type PlanRun, watchRig } from '../context.ts';
import { isOccupied, type MulticamState, NO_RUN, PRESSED, restylePending } from '../multicamState.ts';
import { setAnalysis } from '../plan.ts';
import { analysisJobOf, beginRun, startRecut } from './startRun.ts';
import { reportFailure } from './stopRuns.ts';

/** The quiet time after the last change of the style, before the cut is made again. */
const LIVE_RECUT_DEBOUNCE_MS = 500;
/** The longest that a quiet re-cut may run. */
const QUIET_RUN_WATCHDOG_MS = 120_000;

const canStartNow = (state: MulticamState): boolean =>
  !isOccupied(state) && !state.recording && !state.quietRun;

export function clearRecutTimer({ memory }: Context): void {
  clearTimeout(memory.recutTimer?.timer);
  memory.recutTimer = null;
}

function expireRecut({ get, set }: Context, { runId, cut }: PlanRun): void {
  if (get().runId !== runId) return;
  void stopPaidRun({ runId });
  set({ ...NO_RUN, restyleDeclined: cut, error: RESTYLE_NEEDS_READ, failedStage: 'restyle' });
}

async function recutQuietly(context: Context): Promise<void> {
  const { get, set, memory } = context;
  const asked = get();
  const swapped = watchRig(context);
  // A declined style isn't tried again, or its failure would repeat for ever.
  const decline = (error: string, failedStage: string | null) =>
    set({ ...PRESSED, restyleDeclined: cutSettingsKey(asked), error, failedStage });

  const isCharged = memory.paidNextFor === paidKeyOf(asked);
  const playable = isCharged ? [] : await playableCameras(asked, soundIndex(asked.analysis));
  if (swapped()) return;
  const pick = fastCutRig(asked) ? recutPickFor(asked, playable) : undefined;
  const verdict = isCharged ? 'none' : await recutCheckOf(asked, pick);
  if (swapped()) return;
  if (verdict === 'decode') return decline(RESTYLE_NEEDS_READ, 'restyle');
  if (verdict === 'unreadable') return decline(PLAN_UNREADABLE_IO, null);
  if (verdict === 'none') {
    const probe = await probeRig(asked, null);
    if (swapped()) return;
    if (probe.missing !== null) return decline(probe.error, null);
    setAnalysis(context, null);
    return decline(NEEDS_PAID_ANALYSIS, 'recut');
  }

  // The controls may have moved during the waits; the host's answer holds only for the pick that it checked.
  const state = get();
  const proxyless = sameRig(state.cameras, asked.cameras) ? playable : [];
  if (!isAnalysisComplete(state.analysis) || !canStartNow({ ...state, launching: false })) return;
  if (!samePick(recutPickFor(state, proxyless), pick)) return;
  const job = analysisJobOf(state, proxyless, false);
  if (state.analysis?.sampled && !job.fastCut) return decline(RESTYLE_NEEDS_READ, 'restyle');
  await startRecut(
    { ...job, deferPreviews: true },
    {
      swapped,
      onStarted(runId) {
        const { failedStage, status } = get();
        const run: PlanRun = { kind: 'recut', runId, cut: cutSettingsKey(state) };
        setTimeout(() => expireRecut(context, run), QUIET_RUN_WATCHDOG_MS);
        beginRun(context, run, {
          ...PRESSED,
          // A failed save of the episode stays on screen.
          ...(failedStage !== 'export' && { error: null, failedStage: null }),
          ...(status === 'error' && { status: 'ready' }),
          runFailedStage: null,
        });
      },
    },
  );
}

async function runLiveRecut(context: Context, key: string): Promise<void> {
  context.memory.recutTimer = null;
  context.set({ launching: true });
  try {
    await recutQuietly(context);
  } catch (error) {
    context.set({ restyleDeclined: key });
    reportFailure(context, error);
  } finally {
    context.set({ launching: false });
  }
}

/** Called after every change of the store: arms, keeps or clears the wait before a quiet re-cut. */
export function onStyleState(context: Context): void {
  const { get, set, memory } = context;
  const state = get();
  const key = cutSettingsKey(state);
  const isDeclineOver = state.restyleDeclined !== null && state.restyleDeclined !== key;
  const isStyleBack =
    state.failedStage === 'restyle' && key === state.shownCutKey && !slowZoomRefusal(state.error ?? '');
  if (isDeclineOver || isStyleBack) {
    // This change calls the function again.
    set(isDeclineOver ? { restyleDeclined: null } : { error: null, failedStage: null });
    return;
  }

  const isDue = restylePending(state) && canStartNow(state);
  if (isDue && memory.recutTimer?.key === key) return;
  clearRecutTimer(context);
  if (isDue)
    memory.recutTimer = {
      key,
      timer: setTimeout(() => void runLiveRecut(context, key), LIVE_RECUT_DEBOUNCE_MS),
    };
}

/** Builds the previews that a paid analysis from samples put off. */
export async function startPreviewsRun(
  context: Context,
  plan: MulticamAnalysis,
  owed: OwedPreviews,
): Promise<void> {
  const { get, set } = context;
  const state = get();
  const proxyless = sameRig(state.cameras, owed.cameras) ? owed.proxyless : [];
  const job = analysisJobOf(state, proxyless, true);
  const refuse = (why: string) => log.info('previews run not started', { why });
  if (!canStartNow(state)) return refuse('the engine or the switcher is busy');
  if (!isAnalysisComplete(state.analysis) || !plan.sampled) return refuse('no cut from samples on screen');
  if (camerasNeedingPreview(state, proxyless).every((camera) => plan.cameras[camera]?.proxyPath))
    return refuse('no preview missing');
  if (!job.fastCut) return refuse('the style no longer takes the fast cut');

  set({ launching: true });
  try {
    await startRecut(job, {
      swapped: watchRig(context),
      onStarted(runId) {
        log.info('building the previews a cut from samples deferred');
        beginRun(context, { kind: 'previews', runId, cut: cutSettingsKey(state) });
      },
    });
  } catch (error) {
    log.warn('the previews run could not start', { why: String(error) });
  } finally {
    set({ launching: false });
  }
}
