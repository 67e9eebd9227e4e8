import type { Span } from './time.ts';

/** A turn the user marked by hand; `person` is a person's id, or null while nobody talks. */
export interface ForcedTurn extends Span {
  id: string;
  person: string | null;
}

/** Where the user clicked a face that the engine missed: its centre and size as fractions of the frame. */
export interface AddedClick {
  t: number;
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface AddedPerson {
  track: number;
  clicks: readonly AddedClick[];
}

/** Who is who in one interview. Never changed in place. */
export interface SpeakerEdits {
  /** Voice label to person id. */
  map: Readonly<Record<string, string>>;
  forced: readonly ForcedTurn[];
  /** Face track to person id. */
  faces: Readonly<Record<string, string>>;
  /** The engine's speaker tracks were bound to faces once and are not bound again. */
  facesSeeded?: true;
  /** Voice labels the user un-named; the automatic matching leaves them alone. */
  cleared?: readonly string[];
  added?: readonly AddedPerson[];
  /** The next track number to give an added person. */
  addedNext?: number;
}

/** One shared value, so identity tests hold. */
export const EMPTY_SPEAKER_EDITS: SpeakerEdits = Object.freeze({
  map: Object.freeze({}),
  forced: Object.freeze([]),
  faces: Object.freeze({}),
});
