import type { SpeakerEdits } from '../records/streetProject.ts';

/** One shared value for every interview without speaker edits, so identity tests hold. */
export const EMPTY_SPEAKER_EDITS: SpeakerEdits = Object.freeze({
  map: Object.freeze({}),
  forced: Object.freeze([]),
  faces: Object.freeze({}),
});
