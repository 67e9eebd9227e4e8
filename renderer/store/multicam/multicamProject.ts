/*
 * Saves the Multi-cam shoot as a section of a project file and loads it back. build swaps file
 * paths for media ids; apply swaps them back, then loads the rig, its plan, the controls and the
 * mix in that order, because each step builds on the one before. The smaller members answer
 * questions about work, runs and charges from the store as it is when they are called.
 */
import { lumvex } from '../../../bridge/client.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { isAnalysisComplete } from '../../../shared/multicam/cameras.ts';
import { isOneFileRig, rigOf } from '../../../shared/multicam/rig.ts';
import {
  MULTICAM_LIST_SECTION_VERSION,
  PROJECT_SECTION_VERSION,
} from '../../../shared/records/projectFile.ts';
import type { CutState } from '../../lib/multicam/cutSettings.ts';
import { type CameraRig, rigFromLists } from '../../lib/multicam/rig/cameraRig.ts';
import { bridgeRig } from '../../lib/multicam/runs/askHost.ts';
import type { ProjectAdapter } from '../../lib/projects/projectAdapter.ts';
import { runIsGoing } from '../../lib/projects/projectTexts.ts';
import { projectLog } from '../projects/useProject.ts';
import { mixOf, savedMixOf } from './mixEdits.ts';
import { isOccupied, type MulticamState } from './multicamState.ts';
import { isOtherOrder } from './plan.ts';
import { forgetShoot, isShootSaved, rememberShoot, useMulticam } from './useMulticam.ts';

/** The host adds the plan when it writes the file, and keeps it from the page when it opens one. */
interface MulticamSection {
  sectionVersion: number;
  /** Media ids: one for each camera, or each camera's list with its lead first. */
  cameras: (string | string[])[];
  controls: unknown;
  mix: unknown;
}

const store = useMulticam.getState;

/** All but the rig: the compiler names a control that would never be saved. */
type SavedControls = Omit<CutState, 'cameras' | 'extraFiles'> & Pick<MulticamState, 'interviewRoles'>;

/**
 * Feeds both build and slices, so a control listed here is written to the file and also counted
 * among the slices.
 */
function controlsOf(state: MulticamState): SavedControls {
  const { wideIndex, cutPace, wideFrequency, reactions, slowZoom, interviewRoles, speakerPicks } = state;
  return { wideIndex, cutPace, wideFrequency, reactions, slowZoom, interviewRoles, speakerPicks };
}

/** Writes the file's plan back into the rig's work folder. Without it the project still opens. */
async function seedPlan(handle: string, rig: CameraRig): Promise<void> {
  const detail = { cameras: rig.cameras.length };
  try {
    const answer = await lumvex().multicamSeedAnalysis(handle, bridgeRig(rig));
    // A refusal and a thrown error both end as a warning in the log, so apply carries on without
    // the plan.
    if (answer === 'mismatch' || answer === 'busy')
      projectLog.warn(`multicam seed refused: ${answer}`, detail);
  } catch (error) {
    projectLog.warn(`multicam seed failed: ${errorText(error)}`, detail);
  }
}

export const multicamProject: ProjectAdapter = {
  stores: [useMulticam],
  hasWork: () => store().cameras.length > 0,
  slices() {
    const state = store();
    const { cameras, extraFiles, analysis } = state;
    return [
      cameras,
      extraFiles,
      analysis,
      ...Object.values(controlsOf(state)),
      ...Object.values(mixOf(state)),
      state.recording,
    ];
  },

  build(media): MulticamSection | null {
    const state = store();
    if (state.cameras.length === 0) return null;
    const ids = rigOf(state.cameras, state.extraFiles).map((files) =>
      files.map((path) => media.add(path, null)),
    );
    // With one file for each camera, [["a"], ["b"]] is written as ["a", "b"]. As soon as a camera
    // has a second file, as in [["a", "c"], ["b"]], the lists stay and the section takes the other
    // version number.
    const isFlat = isOneFileRig(ids);
    return {
      sectionVersion: isFlat ? PROJECT_SECTION_VERSION : MULTICAM_LIST_SECTION_VERSION,
      cameras: isFlat ? ids.flat() : ids,
      controls: controlsOf(state),
      mix: savedMixOf(state),
    };
  },

  async apply(section, { paths, ownerMatches, handle }) {
    const { cameras, controls, mix } = section as MulticamSection;
    // A missing path throws while the rig is still being put together, before the store is
    // touched, so the shoot on screen survives a failed opening.
    const pathOf = (id: string): string => {
      const path = paths.get(id);
      if (!path) throw new Error('A camera of this project was not located');
      return path;
    };
    // Reads both saved forms: "a" becomes ["a"], and ["a", "c"] stays a list.
    const rig = rigFromLists(cameras.map((ids) => [ids].flat().map(pathOf)));
    // Has to finish before restoreAnalysis, which looks for the saved plan of this rig.
    if (ownerMatches) await seedPlan(handle, rig);
    // The same files in another order would only be reordered, and keep the mix that is on screen.
    if (isOtherOrder(store().cameras, rig.cameras)) store().reset();
    store().setCameras(rig.cameras, rig.extraFiles);
    await store().restoreAnalysis();
    // Comes after the restore, because a plan from the disk brings its own controls, and the
    // project's are to be applied over them.
    store().applyControls(controls, rig.cameras);
    store().holdMix(mix, rig.cameras);
  },

  reset: () => store().reset(),
  // A quiet re-cut gives null here, since its status is neither analyzing nor rendering. refusal
  // still reports it, because isOccupied also looks at runId.
  running() {
    const { status, exporting } = store();
    if (status === 'analyzing') return 'the Multi-cam analysis';
    return status === 'rendering' || exporting ? 'the Multi-cam export' : null;
  },
  isKept: isShootSaved,
  refusal: () => (isOccupied(store()) ? runIsGoing('multicam') : null),
  // An analysis that is there but incomplete counts the same as none.
  chargedAgain: () => (isAnalysisComplete(store().analysis) ? null : ' analyse.'),
  addedByHost: () => (isAnalysisComplete(store().analysis) ? store().analysis : null),
  onBind: forgetShoot,
  onUnbind: rememberShoot,
};
