import { lumvex } from '../../../../bridge/client.ts';
import { SLOW_ZOOM_NEEDS_FULL } from '../../../../shared/multicam/messages.ts';
import type { MulticamAnalysis, MulticamJob } from '../../../../shared/records/multicam.ts';
import { cutJobBase } from '../../../lib/multicam/cutSettings.ts';
import { log } from '../../../lib/multicam/log.ts';
import { outputPathOf } from '../../../lib/multicam/runs/pricing.ts';
import { CUT_MOVED, EPISODE_NOT_SAVED, NOTHING_TO_RENDER } from '../../../lib/multicam/runs/runTexts.ts';
import { type Context, watchRig } from '../context.ts';
import { finalShotsOf } from '../mixEdits.ts';
import { type MulticamState, PRESSED, restylePending } from '../multicamState.ts';
import { runAnalyze } from './analyse.ts';
import { freeApi, runBegun, startFreeRun } from './startRun.ts';
import { dropOwedRender } from './stopRuns.ts';

/** The failed stage of everything after the render: the copy, and the hand-over to Clips. */
export const EXPORT_STAGE = 'export';

export const masterRenderJob = (state: MulticamState, outputPath: string): MulticamJob => ({
  ...cutJobBase(state),
  outputPath,
  api: freeApi('multicam-render'),
  shots: [...finalShotsOf(state)],
});

/** Equal for two states whose masters would be the same video: the same shots, zoom, sync and sound. */
export const cutIdentity = (state: MulticamState): string =>
  JSON.stringify([
    finalShotsOf(state),
    state.slowZoom,
    state.analysis?.masterAudioCamera,
    state.analysis?.cameras.map(({ offsetSec }) => offsetSec),
  ]);

/** The slow zoom follows faces through every frame, which a plan made from samples doesn't hold. */
const needsFullFirst = (state: MulticamState): boolean =>
  state.slowZoom && !!state.analysis?.sampled && finalShotsOf(state).length > 0;

/** Starts the free full analysis that a slow-zoom render needs; the render follows when its plan lands. */
export async function analyseInFullFirst(context: Context): Promise<void> {
  try {
    await runAnalyze(context, { freeOnly: true });
  } finally {
    const { status, runId } = context.get();
    if (status === 'analyzing' && runId) context.memory.fullFirst = runId;
    else dropOwedRender(context);
  }
}

async function launchRender(context: Context): Promise<boolean> {
  const { get, set, memory } = context;
  const swapped = watchRig(context);
  const outputPath = await outputPathOf(get());
  if (swapped()) return false;
  const state = get();
  if (finalShotsOf(state).length === 0) {
    set({ error: NOTHING_TO_RENDER });
    return false;
  }
  memory.renderedCut = cutIdentity(state);
  return startFreeRun({
    kind: 'render',
    start: () => lumvex().multicamRender(masterRenderJob(state, outputPath)),
    swapped,
    onStarted: (runId) => set({ ...runBegun(runId, null), status: 'rendering' }),
  });
}

/** Renders the master of the cut as it stands. */
export async function runRender(context: Context): Promise<void> {
  const { get, set, memory } = context;
  const state = get();
  if (state.launching && memory.renderLaunching) return;
  if (state.launching || state.runId || restylePending(state)) return set({ pendingToClips: false });
  memory.failedToClips = false;
  if (needsFullFirst(state)) return analyseInFullFirst(context);

  memory.renderLaunching = true;
  // The stage is set beforehand, so that a failure of the launch itself offers to make the episode again.
  set({ ...PRESSED, failedStage: 'render', launching: true });
  try {
    if (!(await launchRender(context))) set({ pendingToClips: false });
  } finally {
    memory.renderLaunching = false;
    set({ launching: false });
  }
}

/** The full analysis has landed: starts the render that waited for it. */
export async function renderOwed(context: Context, plan: MulticamAnalysis): Promise<void> {
  const { get, set, memory } = context;
  if (plan.sampled) {
    log.warn(
      'the full analysis for the slow zoom landed still sampled; the render it was for is not started',
    );
    dropOwedRender(context);
    return set({ error: SLOW_ZOOM_NEEDS_FULL, failedStage: 'restyle' });
  }
  const swapped = watchRig(context);
  const undelivered = memory.pendingExport ? EPISODE_NOT_SAVED : get().pendingToClips ? CUT_MOVED : null;
  await runRender(context);
  if (get().status === 'rendering') {
    memory.fullFirst = get().runId;
    return;
  }
  dropOwedRender(context);
  if (undelivered && !get().error && !swapped()) set({ error: undelivered, failedStage: EXPORT_STAGE });
}
