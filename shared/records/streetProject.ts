import type { LayoutDoc } from './framing.ts';
import type { AddedClick, FaceScan } from './people.ts';
import type { TranscriptProvider } from './preview.ts';
import type { TranscriptWord, WordEdits } from './words.ts';

export type WhoTalks = 'manual' | 'auto';

export interface StreetPerson {
  id: string;
  name: string;
  /** Index into the people palette. */
  color: number;
}

/** A turn marked by hand; `person` is null where nobody talks. */
export interface ForcedTurn {
  id: string;
  start: number;
  end: number;
  person: string | null;
}

/** Somebody the face scan missed, clicked by the user; tracks 1000 to 99999. */
export interface AddedPerson {
  track: number;
  clicks: AddedClick[];
}

/** Who is who in one interview. Never changed in place. */
export interface SpeakerEdits {
  /** Voice label → person id */
  map: Readonly<Record<string, string>>;
  forced: readonly ForcedTurn[];
  /** Face track → person id */
  faces: Readonly<Record<string, string>>;
  facesSeeded?: true;
  cleared?: readonly string[];
  added?: readonly AddedPerson[];
  addedNext?: number;
}

export interface SavedStreetSource {
  hash: string;
  path: string;
  name: string;
  durationSec: number;
  words: TranscriptWord[];
  edits: WordEdits;
  speakers: SpeakerEdits;
  provider?: TranscriptProvider;
  speakerHint?: number;
  heard?: true;
}

interface SavedStreetSegment {
  id: string;
  sourceHash: string;
  start: number;
  end: number;
}

/** A set of street interviews with everything the user did to it; stored under the first interview's hash. */
export interface StreetProject {
  version: 2;
  hash: string;
  people: StreetPerson[];
  /** "auto" where it is missing. */
  whoTalks?: WhoTalks;
  sources: SavedStreetSource[];
  timeline: SavedStreetSegment[];
  scans?: Record<string, FaceScan>;
  layouts?: Record<string, LayoutDoc>;
  handEdited?: string[];
  unjudged?: string[];
}
