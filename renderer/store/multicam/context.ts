import { isPermutation } from '../../../shared/multicam/rig.ts';
import type { CameraList, Shot } from '../../../shared/records/multicam.ts';
import type { TranscriptWord } from '../../../shared/records/words.ts';
import type { MeasuredShoot, Shoot } from '../../lib/multicam/runs/pricing.ts';
import type { MulticamState } from './multicamState.ts';

type Timer = ReturnType<typeof setTimeout>;

/** Where the episode goes. */
export type EpisodeIntent = 'clips' | { saveTo: string };

/** Previews that an analysis put off: the cameras that play without one, and the order they were judged in. */
export interface OwedPreviews {
  proxyless: readonly number[];
  cameras: readonly string[];
}

interface StartedRun {
  runId: string;
  /** The cut-style key of the plan that it makes, or the `cutIdentity` of its video. */
  cut: string;
  /** The app started it by itself after another one. When the engine refuses it too, that stands. */
  isFollowUp?: boolean;
}

export interface PlanRun extends StartedRun {
  kind: 'analysis' | 'recut' | 'previews';
  /** What it was priced on when a camera has several files. */
  shoot?: Shoot;
  /** Rendered once the plan has landed. */
  episode?: EpisodeIntent;
  /** Built once the plan has landed. */
  previews?: OwedPreviews;
}

export interface RenderRun extends StartedRun {
  kind: 'render';
  episode: EpisodeIntent;
}

/** A run of the engine, as it was started, and what follows it. */
export type Run = PlanRun | RenderRun;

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
  /** The `paidKeyOf` a rig whose saved analysis the engine couldn't read: its next analysis is charged. */
  paidNextFor: string | null;

  /** The newest run, also after its end; null once the rig has changed. */
  run: Run | null;
  /** The wait before a quiet re-cut, and the cut-style key that it is for. */
  recutTimer: { key: string; timer: Timer } | null;

  /** The automatic shots over which the switches were made. They outlive their plan, as the switches do. */
  mixedShots: readonly Shot[];

  makingEpisode: boolean;
}

export const freshMemory = (): RunMemory => ({
  inFlightProbes: new Set(),
  newestOffer: undefined,
  measured: null,
  measuring: null,
  measureFailedFor: null,
  pressWait: null,
  paidNextFor: null,
  run: null,
  recutTimer: null,
  mixedShots: [],
  makingEpisode: false,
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
