import { cropDimsForRatio, SINGLE_RATIO, SPLIT_RATIO } from '../../../shared/framing/cropDims.ts';
import { regionRectAt } from '../../../shared/framing/rectAt.ts';
import { isWholeShot } from '../../../shared/framing/tracks.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../shared/records/framing.ts';
import { middleOf } from '../../../shared/records/time.ts';
import { insideFrame } from './keyframes.ts';
import { trackOrder } from './layoutRuns.ts';
import { framedTrack, splitFrom } from './segments.ts';

interface Point {
  x: number;
  y: number;
}

const centreAt = (region: LayoutRegion, t: number): Point => {
  const { x, y, w, h } = regionRectAt(region, t);
  return { x: x + w / 2, y: y + h / 2 };
};

/** A region held by hand around a point. */
function staticBox(
  track: number,
  slot: number,
  { w, h }: { w: number; h: number },
  centre: Point,
  t: number,
): LayoutRegion {
  const box = insideFrame({ x: centre.x - w / 2, y: centre.y - h / 2, w, h });
  return { track, slot, w, h, mode: 'manual', keyframes: [{ t, ...box }] };
}

/** Another person of the document, or a new track number when it frames nobody else. */
function otherTrackId(doc: LayoutDoc, track: number): number {
  const people = trackOrder(doc).filter((id) => !isWholeShot(id));
  return people.find((id) => id !== track) ?? Math.max(-1, ...people) + 1;
}

/** Changes the segments from `first` on for as long as `change` answers a new one; null when it never does. */
function changeRun(
  doc: LayoutDoc,
  first: number,
  change: (segment: LayoutSegment) => LayoutSegment | null,
): LayoutDoc | null {
  const segments = [...doc.segments];
  let i = first;
  for (; i < segments.length; i++) {
    const next = change(segments[i]!);
    if (!next) break;
    segments[i] = next;
  }
  return i === first ? null : { ...doc, segments };
}

/** Two people from `t` on, until the next stretch that shows two anyway. */
export function addSpeakerFrom(doc: LayoutDoc, t: number, width: number, height: number): LayoutDoc {
  const split = splitFrom(doc, t);
  const dims = cropDimsForRatio(width, height, SPLIT_RATIO);
  const withTwo = (segment: LayoutSegment): LayoutSegment | null => {
    if (segment.layout !== 'single' || segment.regions.length > 1) return null;
    const middle = middleOf(segment);
    const [shown] = segment.regions;
    const track = shown?.track ?? 0;
    const top = shown ? centreAt(shown, middle) : { x: 0.5, y: dims.h / 2 };
    const regions = [
      staticBox(track, 0, dims, top, middle),
      staticBox(otherTrackId(split.doc, track), 1, dims, { x: 0.5, y: 0.5 }, middle),
    ];
    return { ...segment, layout: 'split', regions };
  };
  return changeRun(split.doc, split.first, withTwo) ?? doc;
}

/** One person from `t` on: the one who isn't in that slot. */
export function removeSpeakerFrom(
  doc: LayoutDoc,
  t: number,
  slot: number,
  width: number,
  height: number,
): LayoutDoc {
  const split = splitFrom(doc, t);
  const dims = cropDimsForRatio(width, height, SINGLE_RATIO);
  const withOne = (segment: LayoutSegment): LayoutSegment | null => {
    const kept = segment.regions.find((region) => region.slot !== slot) ?? segment.regions[0];
    if (segment.layout !== 'split' || !kept) return null;
    const middle = middleOf(segment);
    const regions = [staticBox(kept.track, 0, dims, centreAt(kept, middle), middle)];
    return { ...segment, layout: 'single', regions };
  };
  return changeRun(split.doc, split.first, withOne) ?? doc;
}

/** Where a person was last or is next seen, seen from `t`; null for a track that is never framed. */
export function trackCenterNear(doc: LayoutDoc, track: number, t: number): Point | null {
  let nearest: Point | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const { start, end, regions } of doc.segments) {
    const moment = clamp(t, start, end);
    const region = regions.find((candidate) => candidate.track === track);
    if (!region || Math.abs(moment - t) >= least) continue;
    nearest = centreAt(region, moment);
    least = Math.abs(moment - t);
  }
  return nearest;
}

/** Shows the other person wherever the one at `t` is shown from there on. */
export function swapSpeakerFrom(doc: LayoutDoc, t: number, width: number, height: number): LayoutDoc {
  const split = splitFrom(doc, t);
  const opening = split.doc.segments[split.first];
  const shown = opening?.regions[0];
  if (opening?.layout !== 'single' || !shown) return doc;
  const target = otherTrackId(split.doc, shown.track);
  const dims = cropDimsForRatio(width, height, SINGLE_RATIO);
  const centre = trackCenterNear(split.doc, target, split.boundary) ?? { x: 0.5, y: 0.5 };
  const swapped = split.doc.segments.map((segment, i) =>
    i >= split.first && segment.regions.length > 0 && framedTrack(segment) === shown.track
      ? { ...segment, regions: [staticBox(target, 0, dims, centre, middleOf(segment))] }
      : segment,
  );
  return { ...split.doc, segments: swapped };
}
