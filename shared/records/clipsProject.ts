import type { LayoutDoc, ReframeTimeline } from './framing.ts';
import type { Span } from './time.ts';
import type { GapKey, TranscriptWord, WordKey } from './words.ts';
import type { Zoom } from './zooms.ts';

export const HIGHLIGHT_STATUSES = ['pending', 'approved', 'deleted'] as const;
export type HighlightStatus = (typeof HIGHLIGHT_STATUSES)[number];

/** A clip found in a recording, or made by hand; bounds in source seconds. */
export interface Highlight {
  id: string;
  start: number;
  end: number;
  /** The bounds the analysis gave; null for a clip made by hand or by a split. */
  aiStart: number | null;
  aiEnd: number | null;
  score: number | null;
  reason: string;
  title: string;
  status: HighlightStatus;
  userEdited: boolean;
  titleEdited?: true;
  autoEdited?: true;
  zooms?: readonly Zoom[];
  autoZoomsRemoved?: readonly Span[];
  autoTrim?: Span;
  startLine: number | null;
  endLine: number | null;
}

/** The engine's framing of one highlight and the bounds it was made for. */
export interface SavedFraming {
  start: number;
  end: number;
  maxPeople: number | null;
  timeline: ReframeTimeline;
}

export interface Niche {
  text: string;
  source: 'user' | 'detected';
  audience?: string;
}

/** Everything the user did to one recording in Clips mode; stored under the recording's content hash. */
export interface ClipsProject {
  version: 6;
  source: { path: string; durationSec: number; hash: string };
  proxyPath: string | null;
  words: TranscriptWord[];
  wordOverrides: Record<WordKey, string>;
  hiddenWords: WordKey[];
  cutWords: WordKey[];
  cutGaps: GapKey[];
  autoCutWords: WordKey[];
  autoCutGaps: GapKey[];
  cutEdges?: Record<string, number>;
  highlights: Highlight[];
  layouts?: Record<string, LayoutDoc>;
  framing?: Record<string, SavedFraming>;
  /** The app version that wrote `framing`; another version's framing is dropped. */
  framingVersion?: string;
  /** The transcript came with another account's project and is charged on the first export here. */
  transcriptUnpaid?: true;
  /** A search that was stopped left only the transcript's beginning. */
  transcriptBegun?: true;
  speakerParts?: number[];
  niche?: string;
  detectedNiche?: Niche;
  runSeq: number;
  createdAt: string;
  updatedAt: string;
}

/** The file written beside each exported clip. */
export interface ClipMetadata {
  version: 1;
  title: string;
  score: number | null;
  reason: string;
  transcript: string;
  source: string;
  sourceStartSec: number;
  sourceEndSec: number;
  durationSec: number;
}
