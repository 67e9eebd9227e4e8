import { lumvex } from '../../../../bridge/client.ts';
import { SLOW_ZOOM_NEEDS_FULL } from '../../../../shared/multicam/messages.ts';
import type { MulticamAnalysis, MulticamJob } from '../../../../shared/records/multicam.ts';
import { cutJobBase } from '../../../lib/multicam/cutSettings.ts';
import { log } from '../../../lib/multicam/log.ts';
import { outputPathOf } from '../../../lib/multicam/runs/pricing.ts';
import { CUT_MOVED, EPISODE_NOT_SAVED, NOTHING_TO_RENDER } from '../../../lib/multicam/runs/runTexts.ts';
import { type Context, type EpisodeIntent, type RenderRun, watchRig } from '../context.ts';
import { finalShotsOf } from '../mixEdits.ts';
import { isOccupied, type MulticamState, PRESSED, restylePending } from '../multicamState.ts';
import { runAnalyze } from './analyse.ts';
import { beginRun, freeApi, progressBegun, startFreeRun } from './startRun.ts';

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

/** The episode can't be had as it was asked for. */
export const failMoved = ({ set }: Context, episode: EpisodeIntent): void =>
  set({ error: episode === 'clips' ? CUT_MOVED : EPISODE_NOT_SAVED, failedStage: EXPORT_STAGE });

/** Starts the free full analysis that a slow zoom needs; the episode is rendered when its plan lands. */
export async function analyseInFull(context: Context, episode: EpisodeIntent): Promise<boolean> {
  await runAnalyze(context, { freeOnly: true, episode });
  return context.get().status === 'analyzing';
}

async function launchRender(
  context: Context,
  run: Pick<RenderRun, 'episode' | 'isFollowUp'>,
): Promise<boolean> {
  const { get, set } = context;
  const swapped = watchRig(context);
  // The stage is set beforehand, so that a failure of the launch itself offers to make the episode again.
  set({ ...PRESSED, error: null, failedStage: 'render', launching: true });
  try {
    const outputPath = await outputPathOf(get());
    if (swapped()) return false;
    const state = get();
    if (finalShotsOf(state).length === 0) {
      set({ error: NOTHING_TO_RENDER });
      return false;
    }
    return await startFreeRun({
      kind: 'render',
      start: () => lumvex().multicamRender(masterRenderJob(state, outputPath)),
      swapped,
      onStarted(runId) {
        const cut = cutIdentity(state);
        beginRun(
          context,
          { ...run, kind: 'render', runId, cut },
          { ...progressBegun(), status: 'rendering' },
        );
      },
    });
  } finally {
    set({ launching: false });
  }
}

/** Renders the cut as it stands for an episode, or says that nothing could start. */
export async function runRender(context: Context, episode: EpisodeIntent, isFollowUp = false): Promise<void> {
  const state = context.get();
  const swapped = watchRig(context);
  const isStarted =
    !isOccupied(state) &&
    !restylePending(state) &&
    (await (needsFullFirst(state)
      ? analyseInFull(context, episode)
      : launchRender(context, { episode, isFollowUp })));
  if (!isStarted && !context.get().error && !swapped()) failMoved(context, episode);
}

/** The full analysis has landed that an episode waited for. */
export async function renderOwed(
  context: Context,
  plan: MulticamAnalysis,
  episode: EpisodeIntent,
): Promise<void> {
  if (!plan.sampled) return runRender(context, episode, true);
  log.warn('the full analysis for the slow zoom landed still sampled; the render it was for is not started');
  context.set({ error: SLOW_ZOOM_NEEDS_FULL, failedStage: 'restyle' });
}
