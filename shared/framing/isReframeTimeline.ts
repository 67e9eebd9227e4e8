import { isNum, isRec } from '../general/typeGuards.ts';
import type { FaceSample, ReframeCrop, ReframeTimeline, RegionKeyframe } from '../records/framing.ts';

const absentOr = (test: (value: unknown) => boolean, value: unknown): boolean =>
  value === undefined || test(value);

const isListOf = (test: (entry: unknown) => boolean, value: unknown): boolean =>
  Array.isArray(value) && value.every(test);

const isKeyframe = (value: unknown): value is RegionKeyframe =>
  isRec(value) &&
  [value.t, value.x, value.y].every(isNum) &&
  absentOr(isNum, value.w) &&
  absentOr(isNum, value.h);

export const isFaceSample = (value: unknown): value is FaceSample =>
  isRec(value) && [value.t, value.x, value.y, value.h].every(isNum);

/** What crops and regions share. */
export const isTrackedBox = (value: unknown): value is ReframeCrop =>
  isRec(value) &&
  [value.track, value.w, value.h].every(isNum) &&
  isListOf(isKeyframe, value.keyframes) &&
  absentOr((face) => isListOf(isFaceSample, face), value.face);

const isSeenFace = (value: unknown): boolean =>
  isRec(value) && [value.person, value.track, value.x, value.y, value.h].every(isNum);

export const isFramedStretch = (value: unknown): value is Record<string, unknown> =>
  isRec(value) &&
  isNum(value.start) &&
  isNum(value.end) &&
  (value.layout === 'single' || value.layout === 'split');

const isSegment = (value: unknown): boolean =>
  isFramedStretch(value) &&
  Array.isArray(value.crops) &&
  value.crops.length >= (value.layout === 'split' ? 2 : 1) &&
  value.crops.every(isTrackedBox) &&
  absentOr((faces) => isListOf(isSeenFace, faces), value.faces);

/** Framing in source pixels that came from a file or another process and may be used. */
export const isReframeTimeline = (value: unknown): value is ReframeTimeline =>
  isRec(value) &&
  value.version === 1 &&
  isNum(value.width) &&
  isNum(value.height) &&
  Array.isArray(value.segments) &&
  value.segments.length > 0 &&
  value.segments.every(isSegment);

/** The framing preview was given up because a newer one was asked for. */
export const isReframeDropped = (answer: unknown): answer is { dropped: true } =>
  isRec(answer) && answer.dropped === true;
