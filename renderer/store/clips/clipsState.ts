import type { ClipMetadata, Highlight } from '../../../shared/records/clipsProject.ts';
import type { Span } from '../../../shared/records/time.ts';
import { EMPTY_EDITS } from '../../../shared/records/words.ts';
import type { SavedFields } from '../../lib/clips/clipsRecord.ts';
import type { FirstWords } from '../../lib/clips/sinceFirstWords.ts';
import type { PlaybackVerdict } from '../../lib/media/playback.ts';
import type { Quotes } from '../../lib/runs/quotes.ts';
import type { RunStatus } from '../../lib/runs/runStatus.ts';
import type { StageLog } from '../../lib/runs/stages.ts';
import { emptyHistory, type UndoHistory } from '../../lib/undo/history.ts';
import type { AnalysisOperations } from './analysis.ts';
import type { AutosaveOperations } from './autosave.ts';
import type { ExportOperations } from './exports.ts';
import type { FramingOperations } from './framing.ts';
import type { HighlightOperations } from './highlightEdits.ts';
import type { ProxyOperations } from './proxy.ts';
import type { SourceOperations } from './source.ts';
import type { TranscriptOperations } from './transcriptEdits.ts';

export interface ClipsAnalysisRun {
  status: 'idle' | 'running' | 'failed';
  runId: string | null;
  jobId: string | null;
  stage: string;
  pct: number;
  message: string;
  error: string | null;
  stageLog: StageLog;
  failedStage: string | null;
  startedAt: number | null;
  firstWords: FirstWords | null;
  /** The tokens that came back after a failure, once the backend has said so. */
  refunded: number | null;
}

/** One attempt to export one highlight. */
export interface ClipsExportRow {
  id: string;
  highlightId: string;
  /** Its place among the approved highlights when the batch began. */
  index: number;
  outputPath: string;
  status: RunStatus;
  pct: number;
  stage: string;
  outputs: readonly string[];
  runId?: string;
  jobId?: string;
  error?: string;
  refunded?: number | null;
  /** Tokens may be reserved for it, and the backend hasn't confirmed that they are back. */
  holdsTokens?: boolean;
  /** The clip as it was launched: the highlight may be edited while its video is made. */
  metadata?: ClipMetadata;
}

export type ClipsSnapshot = Pick<ClipsFields, 'wordEdits' | 'highlights' | 'region'>;
export type ClipsHistory = UndoHistory<ClipsSnapshot>;

export interface ClipsFields extends SavedFields {
  sourcePath: string | null;
  sourceName: string;
  durationSec: number;
  /** Names the saved record, the proxy's run and the framing keys. */
  hash: string | null;
  playable: boolean;
  verdict: PlaybackVerdict;
  /** A finished proxy. */
  proxyPath: string | null;
  /** Null while no proxy is being made. */
  proxyPct: number | null;
  proxyFallbackTried: boolean;
  /** What the user can do about a proxy that could not be made. */
  proxyProblem: string | null;
  /** The recording was not there when its player failed. */
  sourceGone: boolean;
  /** How much of the proxy is encoded, and how much of it the player was last pointed at. */
  proxyReadySec: number;
  previewLoadedSec: number;
  /** Playing goes on by itself once the player has a proxy that holds the playhead. */
  awaitsProxy: boolean;
  mediaUrl: string | null;
  sourceDims: { width: number; height: number } | null;
  sourceError: string | null;

  analysis: ClipsAnalysisRun;
  /** What the running analysis has found so far. */
  liveHighlights: readonly Highlight[];
  /** The highlights that the last analysis added. */
  newIds: readonly string[];
  /** The search range of the next analysis; never saved. */
  region: Span | null;

  selectedId: string | null;
  /** Source seconds. */
  playhead: number;
  showDeleted: boolean;
  history: ClipsHistory;

  quotes: Quotes;
  exporting: boolean;
  exports: readonly ClipsExportRow[];
}

export type ClipsState = ClipsFields &
  SourceOperations &
  ProxyOperations &
  AnalysisOperations &
  HighlightOperations &
  TranscriptOperations &
  AutosaveOperations &
  FramingOperations &
  ExportOperations;

export type GetClips = () => ClipsState;
/** Subscribers hear of a change only when a field gets another value. */
export type SetClips = (change: Partial<ClipsFields>) => void;

export const IDLE_ANALYSIS: ClipsAnalysisRun = {
  status: 'idle',
  runId: null,
  jobId: null,
  stage: '',
  pct: 0,
  message: '',
  error: null,
  stageLog: [],
  failedStage: null,
  startedAt: null,
  firstWords: null,
  refunded: null,
};

export const NO_SOURCE_FIELDS: ClipsFields = {
  sourcePath: null,
  sourceName: '',
  durationSec: 0,
  hash: null,
  playable: true,
  verdict: 'native',
  proxyPath: null,
  proxyPct: null,
  proxyFallbackTried: false,
  proxyProblem: null,
  sourceGone: false,
  proxyReadySec: 0,
  previewLoadedSec: 0,
  awaitsProxy: false,
  mediaUrl: null,
  words: [],
  wordEdits: EMPTY_EDITS,
  sourceDims: null,
  highlights: [],
  analysis: IDLE_ANALYSIS,
  liveHighlights: [],
  selectedId: null,
  playhead: 0,
  showDeleted: false,
  exporting: false,
  exports: [],
  sourceError: null,
  savedLayouts: {},
  runSeq: 0,
  createdAt: null,
  transcriptUnpaid: false,
  transcriptBegun: false,
  speakerParts: null,
  niche: '',
  detectedNiche: null,
  newIds: [],
  quotes: {},
  region: null,
  history: emptyHistory(),
};
