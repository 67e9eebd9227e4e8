import { isAuto } from '../../../shared/framing/layoutDoc.ts';
import { rectOf } from '../../../shared/framing/rectAt.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../shared/records/framing.ts';
import { faceSizedBox, placeOnFace, sameFraction } from './faceBox.ts';
import { insideFrame } from './keyframes.ts';
import { restDims } from './punchAmount.ts';
import { clampPunch, PUNCH_REST_TARGET, type PunchTarget } from './punchLevels.ts';
import { framedTrack, mapSegments, segmentIndexAt, splitFrom } from './segments.ts';

const toTarget = (target: PunchTarget | number): PunchTarget =>
  typeof target === 'number' ? { amount: target } : target;

/** Where no face can size the crop. */
function plainAmount(target: PunchTarget): number {
  if ('amount' in target) return target.amount;
  return target.faceHeights === null ? 1 : target.fallback;
}

/** Every keyframe keeps its centre and gets the region's new size, as far as the frame has room for it. */
function scaleRegionAboutCentres(region: LayoutRegion, factor: number): LayoutRegion {
  const w = Math.min(region.w * factor, 1);
  const h = Math.min(region.h * factor, 1);
  const keyframes = region.keyframes.map((keyframe) => {
    const box = rectOf(keyframe, region.w, region.h);
    return {
      t: keyframe.t,
      ...insideFrame({ x: box.x + (box.w - w) / 2, y: box.y + (box.h - h) / 2, w, h }),
    };
  });
  return { ...region, w, h, keyframes };
}

/** The segment with its automatic regions at the target; what the user placed by hand stays. */
export function segmentAtTarget(doc: LayoutDoc, segment: LayoutSegment, target: PunchTarget): LayoutSegment {
  const restW = restDims(doc, segment.layout).w;
  if (restW === 0) return segment;
  const regions = segment.regions.map((region) => {
    if (!isAuto(region)) return region;
    const box = segment.layout === 'single' ? faceSizedBox(doc, region, target) : null;
    if (box) return placeOnFace(region, box.w, box.h, box.anchor);
    const wantedW = restW / clampPunch(plainAmount(target));
    return region.w === 0 || sameFraction(region.w, wantedW)
      ? region
      : scaleRegionAboutCentres(region, wantedW / region.w);
  });
  return regions.every((region, i) => region === segment.regions[i]) ? segment : { ...segment, regions };
}

/** Punches in where the engine marked it, and takes everything else to rest. */
export function applyPunch(doc: LayoutDoc, target: PunchTarget | number): LayoutDoc {
  const closer = toTarget(target);
  return mapSegments(doc, (segment) =>
    segmentAtTarget(doc, segment, segment.layout === 'single' && segment.punch ? closer : PUNCH_REST_TARGET),
  );
}

/** From `t` on, for as long as the same person is shown alone. */
export function setPunchFrom(doc: LayoutDoc, t: number, target: PunchTarget | number): LayoutDoc {
  const split = splitFrom(doc, t);
  const opening = split.doc.segments[split.first];
  if (opening?.layout !== 'single') return doc;
  const isSameShot = (segment: LayoutSegment): boolean =>
    segment.layout === 'single' && framedTrack(segment) === framedTrack(opening);
  const next = split.doc.segments.findIndex((segment, i) => i > split.first && !isSameShot(segment));
  const end = next < 0 ? split.doc.segments.length : next;
  return mapSegments(split.doc, (segment, i) =>
    i >= split.first && i < end ? segmentAtTarget(doc, segment, toTarget(target)) : segment,
  );
}

/** Only the segment at `t`. */
export function setPunchAt(doc: LayoutDoc, t: number, target: PunchTarget | number): LayoutDoc {
  const at = segmentIndexAt(doc, t);
  return mapSegments(doc, (segment, i) =>
    i === at ? segmentAtTarget(doc, segment, toTarget(target)) : segment,
  );
}

/** -1 for two people and outside every segment. */
export const framedTrackAt = (doc: LayoutDoc, t: number): number =>
  framedTrack(doc.segments[segmentIndexAt(doc, t)]);
