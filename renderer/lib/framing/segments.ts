import { clamp } from '../../../shared/general/clamp.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../shared/records/framing.ts';
import { secondsBetween } from '../../../shared/records/time.ts';

/** The shortest stretch of one layout that a split or a moved boundary leaves. */
const MIN_SEG_SEC = 0.2;
const BOUNDARY_SLACK_SEC = 1e-6;
const NOTHING_LEFT_SEC = 1e-9;

/** The track a segment shows, -1 for two people or none. */
export const framedTrack = (segment: LayoutSegment | undefined): number =>
  segment?.layout === 'single' ? (segment.regions[0]?.track ?? -1) : -1;

/** Equal for segments that look the same to a viewer: two people, or the same single person. */
const visibleState = (segment: LayoutSegment): string =>
  segment.layout === 'split' ? 'split' : `single:${framedTrack(segment)}`;

/** -1 when no segment holds the time. */
export const segmentIndexAt = (doc: LayoutDoc, t: number): number =>
  doc.segments.findIndex(({ start, end }) => start <= t && t < end);

/** Makes a boundary at `t`, or takes the nearest one where a split would leave too short a segment. */
export function splitSegmentAt(doc: LayoutDoc, t: number): { doc: LayoutDoc; boundary: number } {
  const index = segmentIndexAt(doc, t);
  const segment = doc.segments[index];
  if (!segment) {
    const first = doc.segments[0];
    return { doc, boundary: first && t < first.start ? first.start : (doc.segments.at(-1)?.end ?? t) };
  }
  if (secondsBetween(segment.start, t) < MIN_SEG_SEC) return { doc, boundary: segment.start };
  if (secondsBetween(t, segment.end) < MIN_SEG_SEC) return { doc, boundary: segment.end };
  const halves = [
    { ...segment, end: t },
    { ...segment, start: t },
  ];
  return { doc: { ...doc, segments: doc.segments.toSpliced(index, 1, ...halves) }, boundary: t };
}

/** Splits at `t` and returns the first segment from there on, for changes that apply from the playhead on. */
export function splitFrom(doc: LayoutDoc, t: number): { doc: LayoutDoc; boundary: number; first: number } {
  const split = splitSegmentAt(doc, t);
  const first = split.doc.segments.findIndex(({ start }) => start >= split.boundary - BOUNDARY_SLACK_SEC);
  return { ...split, first: first < 0 ? split.doc.segments.length : first };
}

/**
 * Moves the boundary after segment `i`. Segments that look the same count as one stretch, which may lose segments to
 * the boundary but keeps its shortest length.
 */
export function retimeBoundary(doc: LayoutDoc, i: number, t: number): LayoutDoc {
  const { segments } = doc;
  const left = segments[i];
  const right = segments[i + 1];
  if (!left || !right) return doc;
  let from = i;
  while (from > 0 && visibleState(segments[from - 1]!) === visibleState(left)) from--;
  let to = i + 1;
  while (to < segments.length - 1 && visibleState(segments[to + 1]!) === visibleState(right)) to++;

  const lo = segments[from]!.start + MIN_SEG_SEC;
  const hi = segments[to]!.end - MIN_SEG_SEC;
  if (hi < lo) return doc;
  const boundary = clamp(t, lo, hi);
  if (left.end === boundary && right.start === boundary) return doc;

  const before = segments
    .slice(from, i + 1)
    .filter(({ start }) => start < boundary - NOTHING_LEFT_SEC)
    .map((segment) => ({ ...segment, end: segment === left ? boundary : Math.min(segment.end, boundary) }));
  const after = segments
    .slice(i + 1, to + 1)
    .filter(({ end }) => end > boundary + NOTHING_LEFT_SEC)
    .map((segment) => ({
      ...segment,
      start: segment === right ? boundary : Math.max(segment.start, boundary),
    }));
  return { ...doc, segments: segments.toSpliced(from, to + 1 - from, ...before, ...after) };
}

export function updateRegion(
  doc: LayoutDoc,
  segmentIndex: number,
  regionIndex: number,
  change: (region: LayoutRegion) => LayoutRegion,
): LayoutDoc {
  const segment = doc.segments[segmentIndex];
  const region = segment?.regions[regionIndex];
  if (!segment || !region) return doc;
  const next = change(region);
  if (next === region) return doc;
  const regions = segment.regions.with(regionIndex, next);
  return { ...doc, segments: doc.segments.with(segmentIndex, { ...segment, regions }) };
}

/** The same document when no segment changes. */
export function mapSegments(
  doc: LayoutDoc,
  change: (segment: LayoutSegment, index: number) => LayoutSegment,
): LayoutDoc {
  const segments = doc.segments.map(change);
  return segments.every((segment, index) => segment === doc.segments[index]) ? doc : { ...doc, segments };
}
