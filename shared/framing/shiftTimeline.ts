import { clamp } from '../general/clamp.ts';
import type { ReframeCrop, ReframeTimeline } from '../records/framing.ts';
import type { Span } from '../records/time.ts';
import { clipSegments } from './clipSegments.ts';
import { even, roundHalfUp } from './rounding.ts';
import { samplesWithin } from './samplesWithin.ts';

/** Framing moved in time and cut to 0 … `endSec`, as a clip made from a stretch of the source needs it. */
export function shiftTimeline(
  timeline: ReframeTimeline,
  offsetSec: number,
  endSec = Number.POSITIVE_INFINITY,
): ReframeTimeline {
  const shiftCrop = ({ face: _, ...crop }: ReframeCrop, span: Span): ReframeCrop => ({
    ...crop,
    keyframes: samplesWithin(
      crop.keyframes,
      span.start - offsetSec,
      span.end - offsetSec,
      crop.w,
      crop.h,
    ).map(({ t, rect }) => ({
      t: clamp(t + offsetSec, span.start, span.end),
      x: roundHalfUp(rect.x),
      y: roundHalfUp(rect.y),
      w: even(rect.w),
      h: even(rect.h),
    })),
  });
  return {
    ...timeline,
    segments: clipSegments(timeline.segments, offsetSec, endSec).map(({ segment, span }) => ({
      ...segment,
      ...span,
      crops: segment.crops.map((crop) => shiftCrop(crop, span)),
    })),
  };
}
