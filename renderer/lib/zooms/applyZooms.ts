import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { rectAt } from '../../../shared/framing/rectAt.ts';
import { even, evenWithin, roundHalfUp } from '../../../shared/framing/rounding.ts';
import { type Sample, samplesWithin } from '../../../shared/framing/samplesWithin.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { ReframeCrop, ReframeSegment, ReframeTimeline } from '../../../shared/records/framing.ts';
import { type Span, TIME_NOISE } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { controlsFor, levelFrom, type ZoomControl } from './zoomCurve.ts';

/** A zoom never makes a crop shorter than this: it would be scaled up too far. */
export const MIN_CROP_H = 720;

/** The points of the curve from one time to another, both included. */
function controlsWithin(controls: readonly ZoomControl[], { start, end }: Span): readonly ZoomControl[] {
  const from = firstWhere(controls, ({ t }) => t >= start);
  return controls.slice(
    from,
    firstWhere(controls, ({ t }) => t > end, from),
  );
}

/** The crop's own keyframes, plus one for each point of the zoom curve that has none. */
function momentsOf(crop: ReframeCrop, segment: ReframeSegment, controls: readonly ZoomControl[]): Sample[] {
  const own = samplesWithin(crop.keyframes, segment.start, segment.end, crop.w, crop.h);
  const isOwn = (t: number): boolean => {
    const near = own[firstWhere(own, (sample) => sample.t >= t - TIME_NOISE)];
    return near !== undefined && near.t <= t + TIME_NOISE;
  };
  const added = controlsWithin(controls, segment)
    .filter(({ t }) => !isOwn(t))
    .map(({ t }) => ({ t, rect: rectAt(crop.keyframes, t, crop.w, crop.h) }));
  return [...own, ...added].sort((a, b) => a.t - b.t);
}

/** A crop shrunk about its centre by the curve's level, inside the frame at every moment. */
function zoomCrop(
  crop: ReframeCrop,
  segment: ReframeSegment,
  controls: readonly ZoomControl[],
  width: number,
  height: number,
): ReframeCrop {
  const keyframes = momentsOf(crop, segment, controls).map(({ t, rect }) => {
    const level = Math.min(levelFrom(controls, t), Math.max(1, rect.h / MIN_CROP_H));
    const w = Math.min(even(rect.w / level), evenWithin(width));
    const h = Math.min(even(rect.h / level), evenWithin(height));
    return {
      t,
      x: clamp(roundHalfUp(rect.x + (rect.w - w) / 2), 0, width - w),
      y: clamp(roundHalfUp(rect.y + (rect.h - h) / 2), 0, height - h),
      w,
      h,
    };
  });
  return { ...crop, keyframes };
}

/** Framing with the zooms folded in as crop keyframes; two people on screen are never zoomed. */
export function applyZooms(
  timeline: ReframeTimeline,
  zooms: readonly Zoom[],
  holes: readonly Span[] = [],
): ReframeTimeline {
  if (zooms.length === 0) return timeline;
  const controls = controlsFor(zooms, holes);
  const isZoomed = (segment: ReframeSegment): boolean =>
    segment.layout !== 'split' &&
    (controlsWithin(controls, segment).length > 0 ||
      levelFrom(controls, segment.start) !== 1 ||
      levelFrom(controls, segment.end) !== 1);
  const segments = timeline.segments.map((segment) =>
    isZoomed(segment)
      ? {
          ...segment,
          crops: segment.crops.map((crop) =>
            zoomCrop(crop, segment, controls, timeline.width, timeline.height),
          ),
        }
      : segment,
  );
  return segments.some((segment, i) => segment !== timeline.segments[i])
    ? { ...timeline, segments }
    : timeline;
}
