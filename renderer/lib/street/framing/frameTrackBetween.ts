import { isAuto } from '../../../../shared/framing/layoutDoc.ts';
import { FLOAT_NOISE, sameValue } from '../../../../shared/general/sameValue.ts';
import type { LayoutDoc, LayoutRegion, LayoutSegment } from '../../../../shared/records/framing.ts';
import { middleOf } from '../../../../shared/records/time.ts';
import { segmentAtTarget } from '../../framing/punchIn.ts';
import type { PunchTarget } from '../../framing/punchLevels.ts';
import { splitSegmentAt } from '../../framing/segments.ts';
import { regionForTrack } from '../../framing/setRegionFollow.ts';
import { segmentHolding } from './streetDoc.ts';

/** Makes a region of a track for a span, where it knows the track. */
export type RegionFor = (track: number, start: number, end: number) => LayoutRegion | null | undefined;

interface FrameOptions {
  regionFor?: RegionFor | undefined;
  /** Asked for a region when the document itself has none of that track. */
  lendFrom?: LayoutDoc | null | undefined;
  /** Also replaces what the user placed by hand on somebody else. */
  replaceManual?: boolean | undefined;
}

/** The boundary may differ from the time: a cut close to an edge snaps to it. */
function cutAt(doc: LayoutDoc, t: number): { doc: LayoutDoc; boundary: number } {
  const [first, last] = [doc.segments[0], doc.segments.at(-1)];
  const isInGap = first && last && t > first.start && t < last.end && !segmentHolding(doc, t);
  return isInGap ? { doc, boundary: t } : splitSegmentAt(doc, t);
}

/** Joins the two halves of a cut again when neither of them was changed. */
function healAt(segments: LayoutSegment[], boundary: number, before: LayoutDoc): void {
  const isAt = (t: number): boolean => Math.abs(t - boundary) <= FLOAT_NOISE;
  const index = segments.findIndex(({ end }) => isAt(end));
  const [left, right] = [segments[index], segments[index + 1]];
  const whole = before.segments.find(
    ({ start, end }) => start < boundary - FLOAT_NOISE && end > boundary + FLOAT_NOISE,
  );
  if (
    left &&
    right &&
    whole &&
    isAt(right.start) &&
    left.regions === whole.regions &&
    right.regions === whole.regions
  )
    segments.splice(index, 2, { ...whole, start: left.start, end: right.end });
}

/**
 * Shows one track from `start` to `end`, as close as the target says. Split frames and regions placed by hand stay. When
 * no region of the track can be had for some stretch, nothing changes at all.
 */
export function frameTrackBetween(
  doc: LayoutDoc,
  start: number,
  end: number,
  track: number,
  target: PunchTarget,
  { regionFor, lendFrom, replaceManual }: FrameOptions = {},
): LayoutDoc {
  if (!(end > start) || doc.segments.length === 0) return doc;
  const { doc: cutOnce, boundary: lo } = cutAt(doc, start);
  const { doc: cut, boundary: hi } = cutAt(cutOnce, end);
  if (hi - lo <= FLOAT_NOISE) return doc;

  const regionOver = (segment: LayoutSegment) =>
    regionFor?.(track, segment.start, segment.end) ??
    regionForTrack(cut, track, middleOf(segment)) ??
    (lendFrom && regionForTrack(lendFrom, track, middleOf(segment)));

  const segments = [...cut.segments];
  for (const [index, segment] of cut.segments.entries()) {
    const [shown] = segment.regions;
    const isInside = segment.start >= lo - FLOAT_NOISE && segment.end <= hi + FLOAT_NOISE;
    if (!isInside || segment.layout !== 'single' || !shown) continue;
    if (!isAuto(shown) && (!replaceManual || shown.track === track)) continue;
    const region = shown.track === track ? shown : regionOver(segment);
    if (!region) return doc;
    const framed = segmentAtTarget(
      cut,
      region === shown ? segment : { ...segment, regions: [region] },
      target,
    );
    if (!sameValue(framed, segment)) segments[index] = framed;
  }
  if (segments.every((segment, index) => segment === cut.segments[index])) return doc;
  for (const boundary of [hi, lo]) healAt(segments, boundary, doc);
  return { ...cut, segments };
}
