import { isNum, isRec } from '../general/typeGuards.ts';
import type { SavedFraming } from '../records/clipsProject.ts';
import { isReframeTimeline } from './isReframeTimeline.ts';

const isPeopleOrNone = (value: unknown): boolean =>
  value === null || (isNum(value) && Number.isInteger(value) && value > 0);

/** A highlight's framing that came from a file and may be used. */
export const isSavedFraming = (value: unknown): value is SavedFraming =>
  isRec(value) &&
  isNum(value.start) &&
  isNum(value.end) &&
  value.start < value.end &&
  isPeopleOrNone(value.maxPeople) &&
  isReframeTimeline(value.timeline);
