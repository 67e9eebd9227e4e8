/*
 * Sets the controls of the automatic cut, and carries a project file's controls and mix over to
 * the cameras on screen. Saved camera indices count in the order that the project was saved with,
 * so both paths settle that order first and then move the indices to the present one. The analysis
 * decides the rest: a cut that is already there keeps its own style over the file's, and a mix
 * lands at once when the analysis is complete, else it waits in `heldMix`.
 */
import { isRec } from '../../../shared/general/typeGuards.ts';
import { areRolesUsable, type InterviewRole } from '../../../shared/looks/interviewRoles.ts';
import { isAnalysisComplete } from '../../../shared/multicam/cameras.ts';
import { normalisePicks } from '../../../shared/multicam/cutStyle.ts';
import { isPermutation } from '../../../shared/multicam/rig.ts';
import {
  type CutPace,
  PACES,
  type SpeakerPick,
  WIDE_FREQUENCIES,
  type WideFrequency,
} from '../../../shared/records/multicam.ts';
import { type CutControls, cutSettingsKey } from '../../lib/multicam/cutSettings.ts';
import { log } from '../../lib/multicam/log.ts';
import { cleanMix, mixHasContent } from '../../lib/multicam/mix/mix.ts';
import { movedIndex, movedRoles, permuteMix } from '../../lib/multicam/rig/permuteRig.ts';
import { isCameraIndex } from '../../lib/multicam/rig/storedRig.ts';
import { showToast } from '../shell/toast.ts';
import type { Context } from './context.ts';
import { landMix } from './mixEdits.ts';
import { MASTER_STALE, type MulticamState } from './multicamState.ts';

const MIX_LEFT_OUT =
  "This project's manual cuts, trim and word edits were left out: the saved analysis of these cameras starts from a different camera.";
const ROLES_NOT_APPLIED = "Camera roles from the file weren't applied to this cut.";

type Order = readonly string[];

/** The controls of a project file, its camera indices moved from the order `from`; what is unusable stays as it is. */
function controlsFromFile(saved: Record<string, unknown>, from: Order, state: MulticamState): CutControls {
  const isCamera = (index: unknown) => isCameraIndex(index, from.length);
  // Null is a choice of its own and passes through. Otherwise, with `from` as [a, b, c] and the
  // cameras now [c, a, b], index 0 means camera a and becomes 1.
  const moved = (index: number | null) => (index === null ? null : movedIndex(index, from, state.cameras));
  const isPick = (pick: unknown): pick is SpeakerPick =>
    isRec(pick) &&
    Number.isInteger(pick.part) &&
    Number.isInteger(pick.speaker) &&
    (pick.camera === null || isCamera(pick.camera));
  // Unusable picks drop out one by one. A value that is no list gives no picks, rather than the
  // present ones.
  const picks = Array.isArray(saved.speakerPicks) ? saved.speakerPicks.filter(isPick) : [];
  return {
    wideIndex:
      saved.wideIndex === null || isCamera(saved.wideIndex) ? moved(saved.wideIndex) : state.wideIndex,
    cutPace: PACES.find((pace) => pace === saved.cutPace) ?? state.cutPace,
    wideFrequency:
      WIDE_FREQUENCIES.find((frequency) => frequency === saved.wideFrequency) ?? state.wideFrequency,
    reactions: typeof saved.reactions === 'boolean' ? saved.reactions : state.reactions,
    speakerPicks: normalisePicks(picks.map((pick) => ({ ...pick, camera: moved(pick.camera) }))),
  };
}

/** The controls of the automatic cut, and what a project file says of them and of the mix. */
export function cutStyle({ get, set }: Context) {
  // A saved order counts only when it names the same cameras. Otherwise the present order stands
  // in, and the indices stay where they are.
  const orderOf = (savedOrder: Order | undefined): Order =>
    savedOrder && isPermutation(get().cameras, savedOrder) ? savedOrder : get().cameras;

  return {
    setWideIndex: (wideIndex: number | null) => set({ wideIndex }),
    setCutPace: (cutPace: CutPace) => set({ cutPace }),
    setWideFrequency: (wideFrequency: WideFrequency) => set({ wideFrequency }),
    setReactions: (reactions: boolean) => set({ reactions }),
    /** The only control that the render itself reads. */
    setSlowZoom: (slowZoom: boolean) => set({ ...MASTER_STALE, slowZoom }),
    setSpeakerPick: (pick: SpeakerPick) =>
      set({ speakerPicks: normalisePicks([...get().speakerPicks, pick]) }),
    // A role belongs to one camera at a time: giving camera 1 the role that camera 0 holds turns
    // camera 0 to 'none'.
    setInterviewRole: (index: number, role: InterviewRole) =>
      set({
        interviewRoles: get().interviewRoles.map((held, camera) =>
          camera === index ? role : held === role ? 'none' : held,
        ),
      }),

    /** A cut on screen keeps the style that it was made with, and a file's style never starts a re-cut. */
    applyControls(controls: unknown, savedOrder?: Order): void {
      const state = get();
      const saved = isRec(controls) ? controls : {};
      const from = orderOf(savedOrder);
      // With a cut, the file's pace, wide shots and reactions are passed over, and picks come from
      // the cut itself. The slow zoom is still taken from the file, as no re-cut depends on it.
      const cut = state.analysis?.cut;
      const roles = areRolesUsable(saved.interviewRoles, from.length) ? saved.interviewRoles : null;
      if (cut && roles) showToast(ROLES_NOT_APPLIED, { tone: 'warn' });
      const slowZoom = typeof saved.slowZoom === 'boolean' ? saved.slowZoom : state.slowZoom;
      const style = cut
        ? {
            speakerPicks: normalisePicks(cut.speakerPicks ?? []),
            interviewRoles: state.cameras.map(() => 'none' as const),
          }
        : {
            ...controlsFromFile(saved, from, state),
            ...(roles && { interviewRoles: movedRoles(roles, from, state.cameras) }),
          };
      // The key is worked out from the state with the new style laid over it. Taken from `state`
      // alone, it would describe the controls before this call, and the cut would seem to differ
      // from its own style. `MASTER_STALE` comes in only when the zoom really changes.
      set({
        ...style,
        ...(slowZoom !== state.slowZoom && { ...MASTER_STALE, slowZoom }),
        ...(state.analysis && { shownCutKey: cutSettingsKey({ ...state, ...style }), restyleDeclined: null }),
      });
    },

    /** Lands a project file's mix now, or with the first complete analysis. */
    holdMix(savedMix: unknown, savedOrder?: Order): void {
      const { cameras, analysis } = get();
      const clean = cleanMix(savedMix, cameras.length);
      const mix = permuteMix(clean, orderOf(savedOrder), cameras);
      // `permuteMix` answers null for a mix that can't be carried over to this order. The user is
      // warned only if that loses something; an empty mix goes quietly.
      if (!mix && mixHasContent(clean)) {
        log.warn("a project's mix was left out: the analysis on disk starts from another camera", {
          spans: clean.overrides.length,
        });
        showToast(MIX_LEFT_OUT, { tone: 'warn' });
      }
      // A null mix is stored too, which drops one still held from before. While a mix is held,
      // `mixOf` answers it as the project's mix, so saving before the analysis is complete doesn't
      // lose it.
      set(mix && isAnalysisComplete(analysis) ? landMix(mix) : { heldMix: mix });
    },
  };
}
