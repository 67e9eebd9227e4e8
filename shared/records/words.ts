/** A word of a transcript, in source seconds. */
export interface TranscriptWord {
  text: string;
  start: number;
  end: number;
  /** Index of the voice that says it. */
  speaker?: number;
  /** How sure the recogniser is of the voice, 0 to 1. */
  speakerConf?: number;
  /** What followed the word, where its text has lost it. */
  punctuation?: string;
}

/** The same word as the caption preview answers it: its text is in `word`. */
export interface PreviewWord {
  word: string;
  start: number;
  end: number;
  speaker?: number;
  speakerConf?: number;
  punctuation?: string;
}

/** "<start ms>|<own text>" */
export type WordKey = string;
/** "<left word key>><right word key>" */
export type GapKey = string;

/** What the user and automatic editing did to one transcript. Never changed in place. */
export interface WordEdits {
  /** Corrected texts by word key. */
  overrides: Readonly<Record<WordKey, string>>;
  /** Words that play but are left out of the captions. */
  hidden: readonly WordKey[];
  /** Words cut out of the video. */
  cut: readonly WordKey[];
  /** Silences cut out of the video. */
  cutGaps: readonly GapKey[];
  /** Dragged edges of cut holes: "after:<word key>" or "before:<word key>" to source seconds. */
  cutEdges?: Readonly<Record<string, number>>;
  /** Cuts that automatic editing made; a key stays when the user takes the cut back. */
  autoCut?: readonly WordKey[];
  autoCutGaps?: readonly GapKey[];
}

/** The edits of every transcript that nobody touched: one shared object, so identity tests hold. */
export const EMPTY_EDITS: WordEdits = Object.freeze({
  overrides: Object.freeze({}),
  hidden: Object.freeze([]),
  cut: Object.freeze([]),
  cutGaps: Object.freeze([]),
}) as WordEdits;
