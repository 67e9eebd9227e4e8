import type { CaptionLook, Position, TitleLook } from './looks.ts';
import type { ImageReveal, StreetTitle } from './renderJob.ts';

/** The exchange between the engine's two render passes, as files in the run's work folder. */
export const OVERLAY_REQUEST_FILE = 'overlays.request.json';
export const OVERLAY_MANIFEST_FILE = 'overlays.manifest.json';

export interface CaptionPhraseWord {
  text: string;
  start: number;
  end: number;
  /** When the word is heard to begin; taken before `start`. */
  at?: number;
}

/** A line of captions, in output seconds. */
export interface CaptionPhrase {
  /** The words' texts, joined by single spaces. */
  text: string;
  start: number;
  end: number;
  words: CaptionPhraseWord[];
}

export interface OverlayWatermark {
  png: string | null;
  text: string;
  position: Position;
  opacity: number;
  scale: number;
}

export interface OverlayOutput {
  id: string;
  baseVideo: string;
  outputPath: string;
  playW: number;
  playH: number;
  /** Pixels of a picture for each pixel of the play frame; 1 when absent. */
  pixelRatio?: number;
  fps: number;
  durationSec: number;
  caption: { style: CaptionLook; phrases: CaptionPhrase[] };
  title?: { style: TitleLook; text: string };
  streetTitle?: StreetTitle;
  watermark?: OverlayWatermark;
  imageReveal?: ImageReveal;
}

export interface OverlayRequest {
  outputs: OverlayOutput[];
}

/** A transparent picture in the work folder and its span in output seconds. */
export interface OverlayLayer {
  png: string;
  start: number;
  end: number;
}

export interface OverlayManifestOutput {
  id: string;
  baseVideo: string;
  outputPath: string;
  /** A list of typing steps when the title types. */
  title: OverlayLayer | OverlayLayer[] | null;
  streetTitle: OverlayLayer | null;
  watermark: OverlayLayer | null;
  captions: OverlayLayer[];
  /** Set when the caption pictures hold only these rows of the play frame. */
  captionBand: { y: number; h: number } | null;
  reveal: OverlayLayer[];
  /** As the request asked for. */
  pixelRatio?: number | undefined;
}

export interface OverlayManifest {
  outputs: OverlayManifestOutput[];
}
