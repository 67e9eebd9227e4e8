import type { LayoutDoc, LayoutRegion, ReframeTimeline } from '../records/framing.ts';
import { cropDimsForRatio, SINGLE_RATIO } from './cropDims.ts';
import { docToTimeline } from './layoutDoc.ts';
import { WHOLE_SHOT_TRACK } from './tracks.ts';

/** The camera's own framing: the largest 9:16 crop, in the middle. */
export function wholeShotRegion(width: number, height: number, start: number, end: number): LayoutRegion {
  const { w, h } = cropDimsForRatio(width, height, SINGLE_RATIO);
  const box = { x: (1 - w) / 2, y: (1 - h) / 2, w, h };
  return {
    track: WHOLE_SHOT_TRACK,
    slot: 0,
    w,
    h,
    mode: 'auto',
    keyframes: [
      { t: start, ...box },
      { t: end, ...box },
    ],
  };
}

export function wholeShotDoc(width: number, height: number, durationSec: number): LayoutDoc {
  const end = Number.isFinite(durationSec) && durationSec > 0 ? durationSec : 0;
  return {
    version: 2,
    sourceWidth: width,
    sourceHeight: height,
    segments: [{ start: 0, end, layout: 'single', regions: [wholeShotRegion(width, height, 0, end)] }],
  };
}

/** The framing of a source that has none of its own. */
export const centreCropTimeline = (width: number, height: number, durationSec: number): ReframeTimeline =>
  docToTimeline(wholeShotDoc(width, height, durationSec));
