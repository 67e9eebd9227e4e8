import { isPermutation } from '../../../shared/multicam/rig.ts';
import type { CameraList, Shot } from '../../../shared/records/multicam.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import type { MeasuredShoot, Shoot } from '../../lib/multicam/runs/pricing.ts';
import type { MulticamState } from './multicamState.ts';

type Timer = ReturnType<typeof setTimeout>;

/** A paid run that put off its previews: the cameras that play without one, and the order they were judged in. */
export interface OwedPreviews {
  runId: string;
  proxyless: readonly number[];
  cameras: readonly string[];
}

/** What the runs remember between their steps. No screen shows it, so it stands beside the store's state. */
interface RunMemory {
  /** The paths whose length is being probed. */
  inFlightProbes: Set<string>;

  /** Stands for the newest request for an offer: only that one may land. */
  newestOffer?: object | undefined;
  measured: MeasuredShoot | null;
  measuring: (Shoot & { rig: CameraList; done: Promise<void> }) | null;
  /** A failed measurement isn't tried again for the same files. */
  measureFailedFor: Shoot | null;
  /** Ends the press that waits for a measurement. */
  pressWait: (() => void) | null;
  /** The last paid launch of a rig with several files for a camera. */
  paidLaunch: (Shoot & { runId: string }) | null;
  /** A run that the app started by itself after a shoot turned out longer than priced. */
  carriedOnRun: string | null;
  /** The `paidKeyOf` a rig whose saved analysis the engine couldn't read: its next analysis is charged. */
  paidNextFor: string | null;
  previewsOwed: OwedPreviews | null;

  /** The last free run, with the `paidKeyOf` its rig. */
  recutLaunch: { runId: string; key: string } | null;
  /** The wait before a quiet re-cut, and the cut-style key that it is for. */
  recutTimer: { key: string; timer: Timer } | null;
  /** The quiet run, and the cut-style key that it was launched for. */
  liveRun: { runId: string; key: string } | null;
  quietWatchdog?: Timer | undefined;

  /** The automatic shots over which the switches were made. They outlive their plan, as the switches do. */
  mixedShots: readonly Shot[];
  /** The lead file of the camera whose sound was chosen. Only another choice or another shoot changes it. */
  chosenSound: string | null;

  renderLaunching: boolean;
  makingEpisode: boolean;
  /** The file that the episode is copied to when its render ends. */
  pendingExport: string | null;
  /** The last failure stopped an episode on its way to Clips, so a retry heads there again. */
  failedToClips: boolean;
  /** The `cutIdentity` that the running render was launched with. */
  renderedCut: string | null;
  /** The full analysis that a slow-zoom render waits for; afterwards the render launched for it. */
  fullFirst: string | null;
}

export const freshMemory = (): RunMemory => ({
  inFlightProbes: new Set(),
  newestOffer: undefined,
  measured: null,
  measuring: null,
  measureFailedFor: null,
  pressWait: null,
  paidLaunch: null,
  carriedOnRun: null,
  paidNextFor: null,
  previewsOwed: null,
  recutLaunch: null,
  recutTimer: null,
  liveRun: null,
  mixedShots: [],
  chosenSound: null,
  renderLaunching: false,
  makingEpisode: false,
  pendingExport: null,
  failedToClips: false,
  renderedCut: null,
  fullFirst: null,
});

/** What other parts of the page lend to the mode; `renderer/start` wires them. */
export interface MulticamHooks {
  /** Runs before another rig is loaded. */
  beforeRigSwap?(): void;
  /** Whether a project file holds the rig, which is then not remembered in the page's storage. */
  rigHasFile?(): boolean;
  /** Opens an episode in Clips with its transcript. Answers why that failed, or null. */
  openInClips?(path: string, words: TranscriptWord[]): Promise<string | null>;
}

/** What every operation module of the store works with. */
export interface Context {
  get(): MulticamState;
  set(change: Partial<MulticamState>): void;
  memory: RunMemory;
  hooks: MulticamHooks;
}

/** Answers a test to ask after every wait: has the user changed the rig since? Another order is no change. */
export function watchRig({ get }: Context): () => boolean {
  const { cameras, extraFiles } = get();
  return () => !isPermutation(cameras, get().cameras) || get().extraFiles !== extraFiles;
}
