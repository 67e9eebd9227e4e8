import type { InterviewRole } from '../../../../shared/looks/interviewRoles.ts';
import type { SpeakerPick } from '../../../../shared/records/multicam.ts';
import { EMPTY_HISTORY, type MulticamMix, NO_MIX, NO_WORD_HISTORY } from '../mix/mix.ts';
import type { OverrideSpan } from '../mix/overrides.ts';

type Order = readonly string[];

/** Everything in the store that names a camera by its index. */
interface IndexedState {
  cameras: Order;
  wideIndex: number | null;
  speakerPicks: readonly SpeakerPick[];
  interviewRoles: readonly InterviewRole[];
  overrides: readonly OverrideSpan[];
  heldMix: MulticamMix | null;
}

/** Where the camera at `index` of one order stands in another; null when it isn't there. */
export function movedIndex(index: number, from: Order, to: Order): number | null {
  const found = to.indexOf(from[index]!);
  return found < 0 ? null : found;
}

const movedSpans = (spans: readonly OverrideSpan[], from: Order, to: Order): OverrideSpan[] =>
  spans.map((span) => ({
    ...span,
    switches: span.switches.map(({ at, camera }) => ({ at, camera: movedIndex(camera, from, to) ?? camera })),
  }));

export const movedRoles = (roles: readonly InterviewRole[], from: Order, to: Order): InterviewRole[] =>
  to.map((lead) => roles[from.indexOf(lead)] ?? 'none');

/** Null when another camera comes first: camera 1 sets master time, so the mix's times no longer hold. */
export const permuteMix = (mix: MulticamMix, from: Order, to: Order): MulticamMix | null =>
  from[0] === to[0] ? { ...mix, overrides: movedSpans(mix.overrides, from, to) } : null;

/** The changes that put the store's rig into another camera order. */
export function permuteRig(state: IndexedState, order: Order) {
  const { cameras: from, wideIndex, heldMix } = state;
  return {
    cameras: order,
    wideIndex: wideIndex === null ? null : movedIndex(wideIndex, from, order),
    speakerPicks: state.speakerPicks.map((pick) =>
      pick.camera === null ? pick : { ...pick, camera: movedIndex(pick.camera, from, order) ?? pick.camera },
    ),
    interviewRoles: movedRoles(state.interviewRoles, from, order),
    history: EMPTY_HISTORY,
    offer: null,
    offerFailed: false,
    livePunch: null,
    recording: null,
    heldMix: heldMix && permuteMix(heldMix, from, order),
    ...(from[0] === order[0]
      ? { overrides: movedSpans(state.overrides, from, order) }
      : { ...NO_MIX, selectedAt: null, wordHistory: NO_WORD_HISTORY }),
  };
}
