import type { InterviewRole } from '../../../shared/looks/interviewRoles.ts';
import { isAnalysisComplete } from '../../../shared/multicam/cameras.ts';
import { NO_EXTRA } from '../../../shared/multicam/rig.ts';
import type { MulticamAnalysis } from '../../../shared/records/multicam.ts';
import type { WordEdits } from '../../../shared/records/words.ts';
import { type CutState, cutSettingsKey } from '../../lib/multicam/cutSettings.ts';
import {
  EMPTY_HISTORY,
  type MixSnapshot,
  type MulticamMix,
  NO_MIX,
  NO_WORD_HISTORY,
} from '../../lib/multicam/mix/mix.ts';
import type { OverrideSpan } from '../../lib/multicam/mix/overrides.ts';
import { resolveWide, soundIndex } from '../../lib/multicam/rig/cameraChecks.ts';
import type { AnalysisOffer } from '../../lib/multicam/runs/pricing.ts';
import type { StageLog } from '../../lib/runs/stages.ts';
import type { UndoHistory } from '../../lib/undo/history.ts';

/** "ready": a plan is on screen and no run is going; "done": a render finished. */
type MulticamStatus = 'idle' | 'analyzing' | 'rendering' | 'ready' | 'done' | 'error';

export interface MulticamState extends CutState, MulticamMix {
  /** The cut plan on screen. */
  analysis: MulticamAnalysis | null;
  /** One for each camera. Project files carry them; no cut reads them. */
  interviewRoles: readonly InterviewRole[];
  /** The probed lengths of the analysed cameras' lead files. */
  cameraDurations: Readonly<Record<string, number>>;

  /** The lead file of the camera whose sound was chosen. Only another choice or another shoot changes it. */
  chosenSound: string | null;

  /** The live mix that is being recorded, and the camera taken last in it. */
  recording: OverrideSpan | null;
  livePunch: number | null;
  /** A master time inside the shot that is selected on the timeline. */
  selectedAt: number | null;
  history: UndoHistory<MixSnapshot>;
  wordHistory: UndoHistory<{ wordEdits: WordEdits }>;
  /** A project file's mix that waits for a complete analysis. */
  heldMix: MulticamMix | null;

  /** The engine run that the store owns, and the reservation that pays for it. */
  runId: string | null;
  jobId: string | null;
  status: MulticamStatus;
  pct: number;
  message: string;
  stageLog: StageLog;
  runStartedAt: number | null;
  launching: boolean;
  /** The owned run re-cuts or builds previews, and shows no progress. */
  quietRun: boolean;
  buildingPreviews: boolean;
  /** The cut-style key of the cut on screen, and a key for which a quiet re-cut isn't tried again. */
  shownCutKey: string | null;
  restyleDeclined: string | null;

  error: string | null;
  /** What the alert blames: an engine stage, or "quote", "recut", "restyle", "render" or "export". */
  failedStage: string | null;
  runFailedStage: string | null;
  /** A refund that arrives late is shown only while this still names its run. */
  failedRunId: string | null;
  refunded: number | null;
  notice: string | null;

  offer: AnalysisOffer | null;
  offerFailed: boolean;
  /** Raised whenever the shown price must be asked again. */
  quoteVersion: number;
  /** A press of Analyse waits for the shoot to be measured. */
  measuringPress: boolean;

  /** The rendered master, for as long as it matches the cut. */
  masterPath: string | null;
  /** The episode goes to Clips when the running render ends. */
  pendingToClips: boolean;
  /** The episode is being copied to a chosen file. */
  exporting: boolean;
}

export const INITIAL: MulticamState = {
  cameras: [],
  extraFiles: NO_EXTRA,
  analysis: null,
  interviewRoles: [],
  cameraDurations: {},
  chosenSound: null,
  wideIndex: null,
  speakerPicks: [],
  cutPace: 'normal',
  wideFrequency: 'normal',
  reactions: false,
  slowZoom: false,
  ...NO_MIX,
  recording: null,
  livePunch: null,
  selectedAt: null,
  history: EMPTY_HISTORY,
  wordHistory: NO_WORD_HISTORY,
  heldMix: null,
  runId: null,
  jobId: null,
  status: 'idle',
  pct: 0,
  message: '',
  stageLog: [],
  runStartedAt: null,
  launching: false,
  quietRun: false,
  buildingPreviews: false,
  shownCutKey: null,
  restyleDeclined: null,
  error: null,
  failedStage: null,
  runFailedStage: null,
  failedRunId: null,
  refunded: null,
  notice: null,
  offer: null,
  offerFailed: false,
  quoteVersion: 0,
  measuringPress: false,
  masterPath: null,
  pendingToClips: false,
  exporting: false,
};

/** Part of every change to something that the master is made from. */
export const MASTER_STALE = { masterPath: null };
/** What a press or a change of the rig clears. */
export const PRESSED = { refunded: null, failedRunId: null, notice: null };
export const NO_PLAN = { ...MASTER_STALE, analysis: null, shownCutKey: null };
export const NO_RUN = {
  runId: null,
  jobId: null,
  quietRun: false,
  buildingPreviews: false,
  pendingToClips: false,
};

/** An analysis or a render runs and shows its progress. */
export const isBusy = ({ status }: Pick<MulticamState, 'status'>): boolean =>
  status === 'analyzing' || status === 'rendering';

/** Statuses that only a run sets or clears. */
export const runOwnsStatus = (state: Pick<MulticamState, 'status'>): boolean =>
  isBusy(state) || state.status === 'error';

export const restingStatus = (analysis: MulticamAnalysis | null): MulticamStatus =>
  isAnalysisComplete(analysis) ? 'ready' : 'idle';

/** A run is owned or about to start. */
export const isOccupied = (state: MulticamState): boolean =>
  state.runId !== null || state.launching || isBusy(state);

export const hasShots = ({ analysis }: MulticamState): boolean => !!analysis?.shots.length;

/** The mixer and the tracks show, and their keys work. */
export const showsMixer = (state: MulticamState): boolean => hasShots(state) && !isBusy(state);

/** The index of the camera that the cut falls back to, or -1. */
export const resolvedWide = ({ wideIndex, analysis }: MulticamState): number =>
  resolveWide(wideIndex, analysis?.cameras);

/** The index of the camera whose sound is used, or will be once the cameras are analysed. */
export const heardIndex = ({ analysis, cameras, chosenSound }: MulticamState): number =>
  analysis ? soundIndex(analysis) : Math.max(0, cameras.indexOf(chosenSound ?? ''));

/** The cut on screen is being made again, or is about to be, for the controls as they stand. */
export function restylePending(state: MulticamState): boolean {
  if (state.quietRun) return true;
  if (!isAnalysisComplete(state.analysis) || state.shownCutKey === null) return false;
  const key = cutSettingsKey(state);
  return key !== state.shownCutKey && key !== state.restyleDeclined;
}

/** What choosing a camera's sound does now: "reorder" puts it first, "plan" changes the saved analysis. */
type SoundChoice = 'busy' | 'reorder' | 'plan' | 'unavailable';

export function soundChoice(state: MulticamState): SoundChoice {
  if (isOccupied(state) || restylePending(state)) return 'busy';
  if (!state.analysis) return 'reorder';
  return isAnalysisComplete(state.analysis) ? 'plan' : 'unavailable';
}
