/*
 * Joins the Multi-cam store to the app's modes and projects. The hooks are set first, then the
 * store is installed, and the mode's actions are registered last. The keys and the missing text
 * are handed over as functions, so each call reads the store as it stands then.
 */
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { installModeActions, type MulticamKeys } from '../../lib/modes/modeActions.ts';
import { multicamPlayback } from '../../lib/multicam/mixer/multicamTransport.ts';
import { releaseNow } from '../projects/bindings.ts';
import { bindingOf } from '../projects/useProject.ts';
import { hasShots, isBusy, showsMixer } from './multicamState.ts';
import { installMulticamStore, setMulticamHooks, useMulticam } from './useMulticam.ts';

function multicamKeys(): MulticamKeys | null {
  const state = useMulticam.getState();
  if (!state.analysis || !showsMixer(state)) return null;
  // These values are a snapshot of one moment, so a caller has to ask again after the state
  // changes.
  return {
    cameraCount: state.analysis.cameras.length,
    take: state.take,
    trim: state.keyTrim,
    hasSelection: state.selectedAt !== null,
    clearSelection: () => state.setSelectedAt(null),
    toggleLive: state.toggleLiveMix,
  };
}

/**
 * The earliest obstacle is named first: with no cameras the answer is to drop some, even though
 * there is no cut either.
 */
function missing(): string | null {
  const state = useMulticam.getState();
  if (state.cameras.length < MULTICAM_MIN_CAMERAS) return 'Drop your cameras first';
  if (isBusy(state)) return 'Wait for the run to finish';
  return hasShots(state) ? null : 'These cameras have no cut yet';
}

export function installMulticamMode(): void {
  setMulticamHooks({
    beforeRigSwap: () => releaseNow('multicam', 'this shoot'),
    rigHasFile: () => !!bindingOf('multicam'),
  });
  installMulticamStore();
  installModeActions('multicam', {
    ...multicamPlayback,
    keys: () => ({ multicam: multicamKeys() }),
    missing,
    withoutOverlays: true,
  });
}
