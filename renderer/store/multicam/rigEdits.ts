/*
 * Changes which cameras and files the shoot is made of, and decides what goes with them. An edit
 * of cameras or files first works out the new rig; a refusal returns its text with the store
 * untouched, and an accepted edit ends in changeRig, which stops the owned run and clears the plan
 * and the price. Pure reorders go to reorderRig instead, which can keep a plan that fits. Sound
 * and sync changes go through the host and land as a new plan.
 */
import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { defaultRoles, rolesAfterAdd, rolesAfterRemove } from '../../../shared/looks/interviewRoles.ts';
import { NO_EXTRA } from '../../../shared/multicam/rig.ts';
import { log } from '../../lib/multicam/log.ts';
import { EMPTY_HISTORY, NO_MIX, NO_WORD_HISTORY } from '../../lib/multicam/mix/mix.ts';
import { soundIndex } from '../../lib/multicam/rig/cameraChecks.ts';
import {
  addFilesToCamera,
  appendCameras,
  cleanExtra,
  indexAfterRemoval,
  type RigFileEdit,
  removeCamera,
  removeFileFromCamera,
  sameExtra,
  sameRig,
  withoutCamera,
} from '../../lib/multicam/rig/cameraRig.ts';
import { bridgeRig, readAnalysis } from '../../lib/multicam/runs/askHost.ts';
import { noteChange } from '../../lib/undo/undoRouter.ts';
import { showToast } from '../shell/toast.ts';
import type { Context } from './context.ts';
import { heardIndex, type MulticamState, NO_PLAN, NO_RUN, PRESSED, soundChoice } from './multicamState.ts';
import { hearCamera, isOtherOrder, reorderRig, setAnalysis } from './plan.ts';
import { refreshOffer } from './runs/offer.ts';
import { stopOwnedRun } from './runs/stopRuns.ts';

const NUDGE_FAILED = "The camera stays as it was: its new sync couldn't be saved.";

/** What every change of the rig throws away. */
const RIG_CHANGED: Partial<MulticamState> = {
  ...NO_RUN,
  ...NO_PLAN,
  ...PRESSED,
  status: 'idle',
  error: null,
  pct: 0,
  speakerPicks: [],
  offer: null,
  offerFailed: false,
};

/** When cameras move or get other files, whatever names one by its index goes too. */
const MIX_GONE: Partial<MulticamState> = {
  ...NO_MIX,
  history: EMPTY_HISTORY,
  wordHistory: NO_WORD_HISTORY,
  recording: null,
  selectedAt: null,
  livePunch: null,
  heldMix: null,
};

/** Loading and changing the cameras. An edit answers why it was refused, or null. */
export function rigEdits(context: Context) {
  const { get, set, hooks } = context;

  // The run is stopped first, because the update clears runId and jobId, the store's record of it.
  // The patch is spread last and so overrides the defaults. The null tells the caller that nothing
  // was refused.
  function changeRig(patch: Partial<MulticamState>): null {
    stopOwnedRun(context);
    set({ ...RIG_CHANGED, ...patch });
    noteChange();
    return null;
  }

  /** For the edits that leave the other cameras what they are. */
  function editRig(patch: Partial<MulticamState>): null {
    const { analysis, cameras } = get();
    // Read before changeRig drops the plan. If the plan hears index 2 of [a, b, c], c is stored as
    // the choice, and keepSound can ask for it again on the next plan. Index 0 needs no record, as
    // a new plan starts from camera 1.
    const heard = soundIndex(analysis);
    // A plan from the disk may hold a choice that this page hasn't seen.
    return changeRig({ ...(heard > 0 && { chosenSound: cameras[heard]! }), ...patch });
  }

  // Compares by identity, so a rig replaced by an equal copy counts as touched.
  const isUntouched = (before: MulticamState): boolean =>
    get().cameras === before.cameras && get().extraFiles === before.extraFiles;

  /** The same files came again in another order: a saved plan keeps its own order, else the new one is taken. */
  async function recheckRedrop(order: readonly string[]): Promise<void> {
    const before = get();
    const plan = await readAnalysis(before);
    const { analysis, runId, launching } = get();
    // Everything is checked again after the read: a saved plan, another rig, a changed analysis or
    // a run that began meanwhile ends the matter.
    if (plan || !isUntouched(before) || analysis !== before.analysis || runId || launching) return;
    // Loading the present order is no reorder, so this goes through the full reset and drops the
    // analysis. Calling it with the new order would lead straight back here while that analysis is
    // set.
    setCameras([...before.cameras]);
    reorderRig(context, order);
  }

  function setCameras(dropped: readonly string[], extra?: unknown): void {
    // A file dropped twice counts once: [a, b, a] becomes [a, b].
    const cameras = [...new Set(dropped)];
    const state = get();
    const extraFiles = cleanExtra(cameras, extra);
    // Taken as a mere reorder only when neither rig has extra files. Otherwise the drop is loaded
    // as a new shoot.
    if (state.extraFiles === NO_EXTRA && extraFiles === NO_EXTRA && isOtherOrder(state.cameras, cameras)) {
      if (state.runId || state.launching) return;
      if (state.analysis) void recheckRedrop(cameras);
      else reorderRig(context, cameras);
      return;
    }
    const sameFiles = sameExtra(state.extraFiles, extraFiles);
    // The same rig dropped again doesn't disturb an owned run. Without a run it is loaded afresh,
    // and the plan and the mix go.
    if (sameFiles && sameRig(state.cameras, cameras) && state.runId) return;
    // Called while the old rig is still in the store.
    hooks.beforeRigSwap?.();
    // A wide camera is kept only if its index still exists: with two cameras, 1 stays and 2
    // becomes null.
    changeRig({
      ...MIX_GONE,
      chosenSound: null,
      cameras,
      extraFiles: sameFiles ? state.extraFiles : extraFiles,
      wideIndex: state.wideIndex !== null && state.wideIndex < cameras.length ? state.wideIndex : null,
      interviewRoles: defaultRoles(cameras.length),
    });
  }

  /** Camera 1 sets the times by which the transcript's changes are known. */
  const mixAfter = (changed: number): Partial<MulticamState> => {
    // At index 0 the whole mix goes. For a later camera the word edits and their history stay, and
    // a held mix shrinks to its word edits.
    const { wordEdits, wordHistory, heldMix } = get();
    const held = heldMix && { ...NO_MIX, wordEdits: heldMix.wordEdits };
    return { ...MIX_GONE, ...(changed > 0 && { wordEdits, wordHistory, heldMix: held }) };
  };

  function removeWholeCamera(index: number): string | null {
    const { cameras, extraFiles, wideIndex, interviewRoles } = get();
    const { paths, removed, error } = removeCamera(cameras, index);
    if (removed === null) return error ?? null;
    return editRig({
      ...mixAfter(index),
      cameras: paths,
      extraFiles: withoutCamera(extraFiles, removed),
      wideIndex: indexAfterRemoval(wideIndex, index),
      interviewRoles: rolesAfterRemove(interviewRoles, index),
    });
  }

  // The mix is worked out only when there is no error, so a refused edit changes nothing.
  const changeFiles = (index: number, { cameras, extraFiles, error }: RigFileEdit): string | null =>
    error ?? editRig({ ...mixAfter(index), cameras, extraFiles });

  return {
    setCameras,
    removeCamera: removeWholeCamera,
    reorderRig: (order: readonly string[]) => reorderRig(context, order),

    /** The mix and the deleted words stay: camera 1 and every index are as they were. */
    addCameras(dropped: readonly string[]): string | null {
      const { cameras, extraFiles, interviewRoles } = get();
      const { paths, added, error } = appendCameras(cameras, dropped, Object.values(extraFiles).flat());
      return error ?? editRig({ cameras: paths, interviewRoles: rolesAfterAdd(interviewRoles, added) });
    },

    addCameraFiles: (index: number, paths: readonly string[]) =>
      changeFiles(index, addFilesToCamera(get(), index, paths)),

    removeCameraFile(index: number, path: string): string | null {
      const edit = removeFileFromCamera(get(), index, path);
      // Losing the whole camera also moves the wide index and the roles, which changeFiles leaves
      // alone.
      return edit.removesCamera ? removeWholeCamera(index) : changeFiles(index, edit);
    },

    async setSoundCamera(index: number): Promise<void> {
      const before = get();
      const lead = before.cameras[index];
      if (lead === undefined || index === heardIndex(before)) return;
      const choice = soundChoice(before);
      // "busy" and "unavailable" match neither branch, so the press then does nothing.
      if (choice === 'reorder') {
        set({ chosenSound: lead });
        // Index 2 of [a, b, c] gives [c, a, b]. toSpliced makes a copy, so the array in the store
        // isn't altered.
        reorderRig(context, [lead, ...before.cameras.toSpliced(index, 1)]);
        await refreshOffer(context);
      }
      if (choice === 'plan') await hearCamera(context, lead);
    },

    /** Moves a camera's sync, or says that it could not be saved. */
    async nudgeCamera(index: number, seconds: number): Promise<void> {
      const before = get();
      // A failed call is logged and gives undefined, which ends in the same toast as an empty
      // answer.
      const analysis = await lumvex()
        .multicamNudgeOffset(bridgeRig(before), index, seconds)
        .catch((error: unknown) => void log.warn(`nudge failed: ${errorText(error)}`));
      // Comes before both outcomes, so a rig that has changed gets neither the plan nor the toast.
      if (!isUntouched(before) || !get().analysis) return;
      // Without fromDisk the controls on screen stay as they are.
      if (analysis) setAnalysis(context, analysis);
      else showToast(NUDGE_FAILED, { tone: 'warn' });
    },
  };
}
