import { create } from 'zustand';
import { without } from '../../../shared/general/without.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import { registerFlush } from '../../lib/flush/flushRegistry.ts';
import { replacedFiles } from '../../lib/media/fileVersionOf.ts';
import { loadMix, type StoredMix, saveMix } from '../../lib/multicam/mix/storedMix.ts';
import {
  clearRig,
  loadRig,
  pickRig,
  rigChanged,
  rigState,
  saveRig,
} from '../../lib/multicam/rig/storedRig.ts';
import { sameSlices } from '../../lib/projects/projectAdapter.ts';
import { noteChange, registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { createAutosave } from '../shell/createAutosave.ts';
import { type Context, type EpisodeIntent, freshMemory, type MulticamHooks } from './context.ts';
import { cutStyle } from './cutStyle.ts';
import { mixEdits, mixOf, mixSteps, savedMixOf, wordSteps } from './mixEdits.ts';
import { INITIAL, type MulticamState } from './multicamState.ts';
import { restoreAnalysis, setAnalysis } from './plan.ts';
import { rigEdits } from './rigEdits.ts';
import { type AnalyseOptions, runAnalyze } from './runs/analyse.ts';
import { makeEpisode, refuseEmptyCut, retryRender } from './runs/episode.ts';
import { refreshOffer, stopMeasuring } from './runs/offer.ts';
import { clearRecutTimer, onStyleState } from './runs/quietRuns.ts';
import { runEvents } from './runs/runEvents.ts';
import { cancelRun, reportFailure } from './runs/stopRuns.ts';

const context: Context = {
  get: (): MulticamState => useMulticam.getState(),
  set: (change): void => useMulticam.setState(change),
  memory: freshMemory(),
  hooks: {},
};

const operations = {
  ...rigEdits(context),
  ...cutStyle(context),
  ...mixEdits(context),
  ...runEvents(context),
  setAnalysis: (plan: MulticamAnalysis | null, options?: { fromDisk?: boolean }) =>
    setAnalysis(context, plan, options),
  restoreAnalysis: () => restoreAnalysis(context),
  refreshOffer: () => refreshOffer(context),
  runAnalyze: (options?: AnalyseOptions) => runAnalyze(context, options),
  cancelRun: () => cancelRun(context),
  refuseEmptyCut: () => refuseEmptyCut(context),
  makeEpisode: (intent: EpisodeIntent) => makeEpisode(context, intent),
  retryRender: () => retryRender(context),
  dismissAlert: () => context.set({ error: null, notice: null }),

  /** Back to an empty mode. It stops no run: call it only while none is owned or launching. */
  reset(): void {
    stopMeasuring(context);
    clearRecutTimer(context);
    context.memory.pressWait?.();
    Object.assign(context.memory, freshMemory());
    context.set(INITIAL);
    noteChange();
  },
};

type MulticamStore = MulticamState & typeof operations;

/** The cameras of one recorded session, their cut, what the user did to it, and the runs that make the episode. */
export const useMulticam = create<MulticamStore>(() => ({ ...INITIAL, ...operations }));

/** For whoever catches a rejected launch. */
export const reportMulticamFailure = (failure: unknown): void => reportFailure(context, failure);

export const setMulticamHooks = (hooks: MulticamHooks): void => void Object.assign(context.hooks, hooks);

const mixSaves = createAutosave<StoredMix>({
  what: 'this shoot',
  build() {
    const state = context.get();
    if (state.cameras.length === 0 || context.hooks.rigHasFile?.()) return null;
    return { cameras: state.cameras, mix: savedMixOf(state), updatedAt: new Date().toISOString() };
  },
  write: saveMix,
});

/** Keeps for the next page what no project file holds. */
export function rememberShoot(): void {
  saveRig(pickRig(context.get()));
  mixSaves.schedule();
}

export const isShootSaved = mixSaves.isSaved;

/** A project file holds the shoot from now on. */
export function forgetShoot(): void {
  clearRig();
  // Takes back that it couldn't be saved.
  void mixSaves.flush();
}

/** The mix lands with the cut that it was made over. */
async function restoreMix(): Promise<void> {
  const stored = await loadMix(context.get().cameras);
  if (stored && !context.hooks.rigHasFile?.()) operations.holdMix(stored.mix, stored.cameras);
}

const isMixChanged = (a: MulticamState, b: MulticamState): boolean =>
  a.recording !== b.recording || !sameSlices(Object.values(mixOf(a)), Object.values(mixOf(b)));

/** Opens on the remembered rig, joins the undo, and starts watching the rig and the style. Answers how to stop. */
export function installMulticamStore(): () => void {
  const savedRig = loadRig();
  if (savedRig) {
    context.set(rigState(savedRig));
    void restoreMix();
  }
  registerUndoDomain('multicam', mixSteps(context));
  registerUndoDomain('multicam', wordSteps(context));
  registerFlush('multicam', mixSaves.flush);
  replacedFiles.subscribe((path) =>
    context.set({ cameraDurations: without(context.get().cameraDurations, [path]) }),
  );
  return useMulticam.subscribe((state, before) => {
    if ((rigChanged(state, before) || isMixChanged(state, before)) && !context.hooks.rigHasFile?.())
      rememberShoot();
    onStyleState(context);
  });
}
