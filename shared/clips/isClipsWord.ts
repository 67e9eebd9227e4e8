import { isNum, isRec, isStr } from '../general/typeGuards.ts';
import type { TranscriptWord } from '../records/words.ts';

/** Whether an entry of a loaded Clips transcript is a word. */
export const isClipsWord = (value: unknown): value is TranscriptWord =>
  isRec(value) &&
  isStr(value.text) &&
  isNum(value.start) &&
  isNum(value.end) &&
  value.start >= 0 &&
  value.end >= value.start;
