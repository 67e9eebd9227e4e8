/*
 * Decides from its shape alone whether an unknown value can be read as a multicam plan. The small
 * predicates each test one kind of entry, and `engineCanReadPlan` applies them to the plan's
 * fields; a single bad entry refuses the whole plan.
 */
import { isListOf, isNum, isRec, isStr } from '../general/typeGuards.ts';
import { isSpan } from '../records/time.ts';
import { isNumList, isSegmentList } from './planFields.ts';

/**
 * 0, false and an empty text count as given.
 */
const isGiven = (value: unknown): boolean => value !== undefined && value !== null;

const isCamera = (value: unknown): value is Record<string, unknown> =>
  isRec(value) &&
  isGiven(value.id) &&
  isGiven(value.role) &&
  isStr(value.path) &&
  isNum(value.offsetSec) &&
  isNum(value.syncConfidence) &&
  (value.segments === undefined ||
    (isSegmentList(value.segments) && value.segments.every(({ signature }) => isStr(signature))));

const isShot = (value: unknown): value is object =>
  isSpan(value) && isNum(value.camera) && isGiven(value.reason);

const isPoint = (value: unknown): value is number[] => isNumList(value) && value.length >= 2;

/**
 * An absent record passes; otherwise keys must be plain digits, so "12" passes and "-1" doesn't.
 */
const isByIndex = (value: unknown, test: (entry: unknown) => boolean): boolean =>
  !isGiven(value) ||
  (isRec(value) && Object.entries(value).every(([key, entry]) => /^\d+$/.test(key) && test(entry)));

/** The strict reader: only a plan that passes may fix the camera order or spare a paid transcription. */
export function engineCanReadPlan(plan: unknown): boolean {
  // Must come first: taking fields out of null or undefined would throw.
  if (!isRec(plan)) return false;
  const { cameras, sessions, shots, words, masterSpan, warnings } = plan;
  if (!isListOf(cameras, isCamera)) return false;
  // Segments are all or nothing: with two of three cameras segmented the plan is refused, and with
  // all three it needs `sessions` too.
  const segmented = cameras.filter(({ segments }) => segments).length;
  // A null `words` is refused, while null `masterSpan`, `scores`, `subjects` or `warnings` count
  // as absent.
  return (
    (segmented === 0 || (segmented === cameras.length && isListOf(sessions, isSpan))) &&
    (shots === undefined || isListOf(shots, isShot)) &&
    (words === undefined || Array.isArray(words)) &&
    (!isGiven(masterSpan) ||
      (isRec(masterSpan) &&
        [masterSpan.start, masterSpan.end].every((sec) => sec === undefined || isNum(sec)))) &&
    isByIndex(plan.scores, isNumList) &&
    isByIndex(plan.subjects, (points) => isListOf(points, isPoint)) &&
    (!isGiven(warnings) || Array.isArray(warnings))
  );
}
