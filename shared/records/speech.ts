import type { TranscriptWord } from './words.ts';

/** What automatic editing is told about a transcript, as places in its list of words. */
export interface Cues {
  /** Stretches that the speaker abandoned and said again; both ends included. */
  falseStarts: { from: number; to: number }[];
  /** Words worth a zoom. */
  moments: { at: number }[];
}

/** The job of the engine's pass "transcribe". */
export interface TranscribeJob {
  input: string;
  /** Only so much of the recording is heard. */
  maxSec?: number;
  /** How many people may speak; absent: nobody asks who says what. */
  voices?: { min: number; max: number };
  /** Also the "um" and "uh" that a transcript usually leaves out. */
  fillers?: true;
}

/** What that pass writes: times in seconds of the recording. */
export interface HeardSpeech {
  words: TranscriptWord[];
  /** Empty when nothing is said. */
  title: string;
}

/** The job of the engine's pass "cues", which writes `Cues`. */
export interface CuesJob {
  words: TranscriptWord[];
}
