import { hostExtras, lumvex } from '../../../../bridge/client.ts';
import { errorText } from '../../../../shared/general/errorText.ts';
import { log } from '../../../lib/multicam/log.ts';
import { episodeWords } from '../../../lib/multicam/mix/finalCut.ts';
import { liveMasterTime } from '../../../lib/multicam/mixer/mixerClock.ts';
import { bridgeRig } from '../../../lib/multicam/runs/askHost.ts';
import { outputPathOf } from '../../../lib/multicam/runs/pricing.ts';
import { EPISODE_NOT_CONFIRMED, NOTHING_TO_RENDER } from '../../../lib/multicam/runs/runTexts.ts';
import { useHistory } from '../../exports/useHistory.ts';
import { showToast } from '../../shell/toast.ts';
import { type Context, type EpisodeIntent, type RenderRun, watchRig } from '../context.ts';
import { finalShotsOf, stopRecording } from '../mixEdits.ts';
import { isOccupied, MASTER_STALE, NO_RUN, restylePending } from '../multicamState.ts';
import { cutIdentity, EXPORT_STAGE, failMoved, masterRenderJob, runRender } from './render.ts';

const fail = ({ set }: Context, error: string): void => set({ error, failedStage: EXPORT_STAGE });

/** True, with the reason in the alert, when the trim and the deleted words leave no video. */
export function refuseEmptyCut(context: Context): boolean {
  const isEmpty = finalShotsOf(context.get()).length === 0;
  if (isEmpty) fail(context, NOTHING_TO_RENDER);
  return isEmpty;
}

async function sendToClips(context: Context): Promise<void> {
  const { get, set, hooks } = context;
  const state = get();
  const { masterPath, analysis } = state;
  if (!masterPath || !analysis) return;
  set({ exporting: true });
  try {
    // Not the master itself: the next render replaces that, and Clips' highlights would lie over another video.
    const copy = await hostExtras().multicamEpisodeCopy(bridgeRig(state));
    const why = await hooks.openInClips?.(copy, episodeWords(analysis, state));
    if (!why) return;
    log.error('[LMX-MC-6101] handoff to Clips failed', { masterPath, why });
    fail(context, `Couldn't open the episode in Clips — ${why}`);
  } catch (error) {
    log.error('[LMX-MC-6101] handoff to Clips threw', { masterPath, why: errorText(error) });
    fail(context, errorText(error));
    // The master may be gone from the disk: the next press asks the host again.
    set(MASTER_STALE);
  } finally {
    set({ exporting: false });
  }
}

/** Copies the master on disk to a file; `onStale` runs when that master isn't of this cut. */
async function saveEpisode(
  context: Context,
  masterPath: string,
  destination: string,
  onStale: () => void | Promise<void>,
): Promise<void> {
  const { get, set } = context;
  set({ exporting: true, error: null });
  try {
    const answer = await lumvex().multicamExportMaster(masterRenderJob(get(), masterPath), destination);
    if (answer !== 'copied') return await onStale();
    useHistory.getState().record([destination]);
    showToast('Episode saved.', {
      action: { label: 'Show', run: () => void lumvex().showItemInFolder(destination) },
    });
  } catch (error) {
    fail(context, errorText(error));
  } finally {
    set({ exporting: false });
  }
}

/** A render has ended. Its file becomes the master only when the cut is still the one that was rendered. */
export async function renderDone(
  context: Context,
  { cut, episode }: RenderRun,
  landed: string | undefined,
): Promise<void> {
  const state = context.get();
  const isSameCut = !restylePending(state) && cut === cutIdentity(state);
  const masterPath = (isSameCut && landed) || null;
  context.set({ ...NO_RUN, pct: 1, status: 'done', masterPath });
  if (!masterPath) failMoved(context, episode);
  else if (episode === 'clips') await sendToClips(context);
  else await saveEpisode(context, masterPath, episode.saveTo, () => fail(context, EPISODE_NOT_CONFIRMED));
}

async function deliver(context: Context, episode: EpisodeIntent): Promise<void> {
  const { get, set } = context;
  const swapped = watchRig(context);
  if (refuseEmptyCut(context)) return;
  if (episode === 'clips' && get().masterPath) return sendToClips(context);
  const masterPath = await outputPathOf(get());
  const asked = get();
  if (swapped() || isOccupied(asked) || restylePending(asked) || refuseEmptyCut(context)) return;

  if (episode !== 'clips')
    return saveEpisode(context, masterPath, episode.saveTo, async () => {
      if (!swapped()) await runRender(context, episode);
    });

  const isFresh = await lumvex().multicamMasterFresh(masterRenderJob(asked, masterPath));
  if (swapped()) return;
  if (isFresh && !restylePending(get()) && cutIdentity(get()) === cutIdentity(asked)) {
    set({ masterPath });
    return sendToClips(context);
  }
  return runRender(context, episode);
}

/** Saves the episode or opens it in Clips, rendering it first unless the master on disk is of this very cut. */
export async function makeEpisode(context: Context, episode: EpisodeIntent): Promise<void> {
  const { get, memory } = context;
  if (memory.makingEpisode || get().exporting || isOccupied(get()) || restylePending(get())) return;
  stopRecording(context, liveMasterTime());
  memory.makingEpisode = true;
  try {
    await deliver(context, episode);
  } catch (error) {
    fail(context, errorText(error));
  } finally {
    memory.makingEpisode = false;
  }
}

/** The episode that failed, for the same destination. */
export const retryRender = (context: Context): Promise<void> =>
  makeEpisode(context, context.memory.run?.episode ?? 'clips');
