// Tests of the single fields of a plan file, shared by its lenient and its strict reader.
import { isListOf, isNum, isRec, isStr } from '../general/typeGuards.ts';
import { type CameraSegment, PLACED_BY, type SpeakerPick } from '../records/multicam.ts';

export const isIndex = (value: unknown): value is number => Number.isInteger(value) && (value as number) >= 0;

export const isNumList = (value: unknown): value is number[] => isListOf(value, isNum);

export const finiteOr0 = (value: unknown): number => (isNum(value) ? value : 0);

const isSegment = (value: unknown): value is CameraSegment =>
  isRec(value) &&
  isStr(value.path) &&
  value.path !== '' &&
  isNum(value.offsetSec) &&
  isNum(value.durationSec) &&
  value.durationSec > 0 &&
  isNum(value.syncConfidence) &&
  PLACED_BY.some((word) => word === value.placedBy);

/** Leaves the segments' signatures unchecked. */
export const isSegmentList = (value: unknown): value is CameraSegment[] =>
  isListOf(value, isSegment) && value.length > 0;

export const isSpeakerPick = (value: unknown): value is SpeakerPick =>
  isRec(value) &&
  isIndex(value.part) &&
  isIndex(value.speaker) &&
  (value.camera === null || isIndex(value.camera));
