import { clamp } from '../general/clamp.ts';
import type {
  LayoutDoc,
  LayoutRegion,
  ReframeCrop,
  ReframeTimeline,
  RegionKeyframe,
} from '../records/framing.ts';
import type { Span } from '../records/time.ts';
import { clipSegments } from './clipSegments.ts';
import { evenWithin, roundFraction, roundHalfUp } from './rounding.ts';
import { samplesWithin } from './samplesWithin.ts';

/** An automatic region follows the engine; a manual one is held where the user put it. */
export const isAuto = (region: LayoutRegion): boolean => region.mode !== 'manual';

/** The engine's framing as a document to edit: source pixels become fractions of the frame. */
export function timelineToDoc({ width, height, segments }: ReframeTimeline): LayoutDoc {
  const acrossX = (pixels: number): number => roundFraction(pixels / (width || 1));
  const acrossY = (pixels: number): number => roundFraction(pixels / (height || 1));
  const toKeyframe = ({ t, x, y, w, h }: RegionKeyframe): RegionKeyframe => ({
    t,
    x: acrossX(x),
    y: acrossY(y),
    ...(w !== undefined && { w: acrossX(w) }),
    ...(h !== undefined && { h: acrossY(h) }),
  });
  const toRegion = ({ track, w, h, keyframes, face }: ReframeCrop, slot: number): LayoutRegion => ({
    track,
    slot,
    w: acrossX(w),
    h: acrossY(h),
    keyframes: keyframes.map(toKeyframe),
    ...(face && {
      face: face.map((at) => ({ t: at.t, x: acrossX(at.x), y: acrossY(at.y), h: acrossY(at.h) })),
    }),
  });
  return {
    version: 2,
    sourceWidth: width,
    sourceHeight: height,
    segments: segments.map(({ start, end, layout, punch, crops }) => ({
      start,
      end,
      layout,
      ...(punch && { punch }),
      regions: crops.map(toRegion),
    })),
  };
}

/**
 * A document as the engine speaks it, moved by `offsetSec` and cut to 0 … `endSec`. Every crop stays inside the
 * frame and has keyframes at both ends of its segment.
 */
export function docToTimeline(
  doc: LayoutDoc,
  { offsetSec = 0, endSec = Number.POSITIVE_INFINITY }: { offsetSec?: number; endSec?: number } = {},
): ReframeTimeline {
  const width = doc.sourceWidth || 1;
  const height = doc.sourceHeight || 1;
  const pixelSize = ({ w, h }: { w: number; h: number }) => ({
    w: evenWithin(Math.min(w * width, width)),
    h: evenWithin(Math.min(h * height, height)),
  });

  const toCrop = (region: LayoutRegion, span: Span): ReframeCrop => ({
    track: region.track,
    ...pixelSize(region),
    keyframes: samplesWithin(
      region.keyframes,
      span.start - offsetSec,
      span.end - offsetSec,
      region.w,
      region.h,
    ).map(({ t, rect }) => {
      const size = pixelSize(rect);
      return {
        t: clamp(t + offsetSec, span.start, span.end),
        x: roundHalfUp(clamp(rect.x * width, 0, width - size.w)),
        y: roundHalfUp(clamp(rect.y * height, 0, height - size.h)),
        ...size,
      };
    }),
  });

  return {
    version: 1,
    width,
    height,
    segments: clipSegments(doc.segments, offsetSec, endSec).map(({ segment, span }) => ({
      ...span,
      layout: segment.layout,
      ...(segment.punch && { punch: true }),
      crops: segment.regions.toSorted((a, b) => a.slot - b.slot).map((region) => toCrop(region, span)),
    })),
  };
}
