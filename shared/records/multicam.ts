import type { TimePair } from './people.ts';
import type { ApiBlock, Bitrate, FrameRate, Resolution } from './renderJob.ts';
import type { Span } from './time.ts';
import type { TranscriptWord } from './words.ts';

/** The cameras of a shoot as the page names them: one path for each, or a list of files with the lead first. */
export type CameraList = readonly string[] | Rig;

/** The cameras in order, each with its files, the lead first. */
export type Rig = readonly (readonly string[])[];

export const PACES = ['slow', 'normal', 'fast'] as const;
export type CutPace = (typeof PACES)[number];
export const WIDE_FREQUENCIES = ['rare', 'normal', 'often', 'off'] as const;
export type WideFrequency = (typeof WIDE_FREQUENCIES)[number];

/** The user's correction of which camera shows a speaker in one part of the talk. */
export interface SpeakerPick {
  part: number;
  speaker: number;
  camera: number | null;
}

/** A stretch of the master shown by one camera; master seconds. */
export interface Shot {
  start: number;
  end: number;
  camera: number;
  reason: string;
}

export const PLACED_BY = ['reference', 'audio', 'metadata'] as const;

export interface CameraSegment {
  path: string;
  offsetSec: number;
  durationSec: number;
  syncConfidence: number;
  placedBy: (typeof PLACED_BY)[number];
  signature?: string;
}

export interface AnalysedCamera {
  id: string;
  path: string;
  role: 'wide' | 'closeup';
  /** Camera time = master time + `offsetSec`. */
  offsetSec: number;
  syncConfidence: number;
  proxyPath: string | null;
  signature?: string;
  segments?: CameraSegment[];
  coverage?: TimePair[];
}

export interface CutStyle {
  pace: string;
  wideFrequency: string;
  reactions: boolean;
  wideIndex: number | null;
  speakerPicks?: SpeakerPick[];
}

export interface SpeakerPart {
  start: number;
  end: number;
  margin: number;
  sure: boolean;
  by: 'auto' | 'user';
  cameras: Record<string, number | null>;
  doubt?: number[];
}

export interface MulticamAnalysis {
  cameras: AnalysedCamera[];
  masterAudioCamera: string;
  masterSpan: Span;
  shots: Shot[];
  words: TranscriptWord[];
  stages: Record<string, boolean>;
  cut?: CutStyle;
  speakerParts?: SpeakerPart[];
  sessions?: Span[];
  warnings?: string[];
  sampled?: true;
}

export interface MulticamJob {
  mode: 'multicam';
  /** The lead path of each camera. */
  inputs: string[];
  /** Present when some camera has several files, in the order of `inputs`. */
  cameras?: { files: string[] }[];
  outputDir: string;
  outputPath?: string;
  wideIndex?: number;
  cutPace: CutPace;
  wideFrequency: WideFrequency;
  reactions: boolean;
  slowZoom: boolean;
  speakerPicks?: SpeakerPick[];
  /** Cameras that play without a preview file. */
  proxyless?: number[];
  fastCut?: true;
  deferPreviews?: true;
  /** The length that a paid analysis was priced for. */
  quotedSec?: number;
  shots?: Shot[];
  resolution?: Resolution;
  bitrate?: Bitrate;
  fps?: FrameRate;
  api: ApiBlock;
}

/** The style a free re-cut would use. */
export interface RecutPick {
  widePath: string | null;
  street: false;
  reactions: boolean;
}

export type RecutVerdict = 'none' | 'decode' | 'cut' | 'unreadable';

export type AudioCameraAnswer =
  | { ok: true; analysis: MulticamAnalysis }
  | { ok: false; reason: 'unreadable' | 'busy' | 'incomplete' | 'changed' | 'coverage' };

export type SeedAnswer = 'seeded' | 'kept' | 'mismatch' | 'busy' | 'none';
