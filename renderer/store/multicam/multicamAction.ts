/*
 * Turns the Multi-cam state into what its main button shows, and carries out a press on the priced
 * form of that button. Work in progress is worded first; then the button asks for more cameras,
 * offers an analysis at a price or, once the cut has shots, offers a step to Clips at no cost.
 * pressAnalyse acts on the ActionState it is given and doesn't work it out again, so the cost
 * handed to the run is the one the button showed.
 */
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { driveTrouble } from '../../lib/multicam/runs/analysisAction.ts';
import { stillMissing } from '../../lib/multicam/runs/runTexts.ts';
import type { ActionState } from '../../lib/runs/actionState.ts';
import { primaryAction } from '../../lib/runs/primaryAction.ts';
import { showToast } from '../shell/toast.ts';
import { showShop } from '../shell/useScreen.ts';
import { hasShots, type MulticamState, restylePending } from './multicamState.ts';
import { reportMulticamFailure, useMulticam } from './useMulticam.ts';

/**
 * The first match wins. Previews must come before restylePending, which is true for every quiet
 * run and would otherwise say that the cut is being updated.
 */
function workingText(state: MulticamState): string | null {
  if (state.status === 'analyzing') return 'Analysing cameras…';
  if (state.status === 'rendering') return 'Making the episode…';
  if (state.exporting) return 'Saving the episode…';
  if (state.buildingPreviews) return 'Making previews…';
  if (restylePending(state)) return 'Updating the cut…';
  if (state.measuringPress) return 'Measuring the shoot…';
  return state.launching ? 'Starting…' : null;
}

/** What the main button of Multi-cam shows. */
export function multicamAction(state: MulticamState, balance: number): ActionState {
  const { cameras, offer, offerFailed } = state;
  const working = workingText(state);
  if (hasShots(state)) {
    const explain = 'Makes the episode, then opens it in Clips to find short clips in it.';
    return primaryAction({ working, offer: { label: 'Make clips from this', cost: 0 }, balance, explain });
  }
  const isTooSmall = cameras.length < MULTICAM_MIN_CAMERAS;
  const trouble = driveTrouble(
    working || isTooSmall ? null : offer,
    'These cameras already have an analysis, and the drive would not give it back. Check the drive, then press to try again.',
  );
  return (
    trouble ??
    primaryAction({
      working,
      blocked: !isTooSmall ? null : cameras.length === 0 ? 'Drop cameras' : 'Add another camera',
      costFailed: offerFailed,
      offer: { label: 'Analyse cameras', cost: offer?.cost ?? null },
      balance,
      explain: isTooSmall
        ? 'Multi-cam cuts between two or more recordings of the same session.'
        : 'Lines the cameras up by their sound, works out who is speaking, and cuts between them. The long part is reading every frame — expect several minutes.',
    })
  );
}

/**
 * The store is read again after the wait, because a state taken before it would still hold the old
 * offer.
 */
async function tryAgain(): Promise<void> {
  await useMulticam.getState().refreshOffer();
  const missing = useMulticam.getState().offer?.missing ?? null;
  if (missing !== null) showToast(stillMissing(missing), { tone: 'warn' });
}

/** The press of a button that shows the price of an analysis. */
export function pressAnalyse({ kind, cost }: ActionState): void {
  // A "go" without a known cost starts nothing, but a cost of 0 does start, as only null is turned
  // away.
  const { runAnalyze } = useMulticam.getState();
  if (kind === 'buy') showShop();
  else if (kind === 'retry') void tryAgain();
  else if (kind === 'go' && cost !== null) runAnalyze({ shownCost: cost }).catch(reportMulticamFailure);
}
