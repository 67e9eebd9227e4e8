import { isAboveZero, isNum, isRec } from '../general/typeGuards.ts';
import type { LayoutDoc } from '../records/framing.ts';
import { isFramedStretch, isTrackedBox } from './isReframeTimeline.ts';

const isRegion = (value: unknown): boolean =>
  isRec(value) &&
  isTrackedBox(value) &&
  isNum(value.slot) &&
  (value.mode === undefined || value.mode === 'auto' || value.mode === 'manual');

/** A framing document that came from a project file and may be used. */
export const isLayoutDocShape = (value: unknown): value is LayoutDoc =>
  isRec(value) &&
  value.version === 2 &&
  isAboveZero(value.sourceWidth) &&
  isAboveZero(value.sourceHeight) &&
  Array.isArray(value.segments) &&
  value.segments.every(
    (segment) =>
      isFramedStretch(segment) && Array.isArray(segment.regions) && segment.regions.every(isRegion),
  );
