/*
 * Accepts a value as word edits by the types of its fields alone; whether a key still names a word
 * isn't checked.
 */
import { absentOr, isNum, isRec, isRecOf, isStr, isStrArr } from '../general/typeGuards.ts';
import type { WordEdits } from '../records/words.ts';

export const isWordEdits = (value: unknown): value is WordEdits =>
  isRec(value) &&
  isRecOf(value.overrides, isStr) &&
  [value.hidden, value.cut, value.cutGaps].every(isStrArr) &&
  absentOr(value.cutEdges, (edges) => isRecOf(edges, isNum)) &&
  [value.autoCut, value.autoCutGaps].every((keys) => absentOr(keys, isStrArr));
