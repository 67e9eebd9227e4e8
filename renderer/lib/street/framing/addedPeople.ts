// People whom the engine missed and the user clicked.

import { isAuto } from '../../../../shared/framing/layoutDoc.ts';
import { isAddedTrack } from '../../../../shared/framing/tracks.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import { FLOAT_NOISE } from '../../../../shared/general/sameValue.ts';
import type {
  FaceSample,
  LayoutDoc,
  LayoutRegion,
  LayoutSegment,
} from '../../../../shared/records/framing.ts';
import type { AddedClick, FaceTrack } from '../../../../shared/records/people.ts';
import type { AddedPerson } from '../../../../shared/records/streetProject.ts';
import { middleOf } from '../../../../shared/records/time.ts';
import { faceAt, medianFaceH } from '../../framing/faceBox.ts';
import { restDims } from '../../framing/punchAmount.ts';
import { segmentAtTarget } from '../../framing/punchIn.ts';
import { mapSegments } from '../../framing/segments.ts';
import { iou, restRegion, squareBox, upperMedian } from './faceGeometry.ts';
import { nearestBy, peopleIn, segmentHolding } from './streetDoc.ts';

export const SEEN_NEAR_CLICK_SEC = 1;
export const DEFAULT_FACE_H = 0.1;
/**
 * The overlap must be greater than this. Two boxes of equal size at the same height pass while
 * their centres are less than a third of a width apart.
 */
const SAME_FACE_IOU = 0.5;
const KEYFRAME_EVERY_SEC = 1;

/** A finished follow run, or a track of the face scan. */
export type Followed = Pick<FaceTrack, 'samples' | 'spans'> | null | undefined;
type Added = readonly AddedPerson[] | null | undefined;

function placedFaceH(doc: LayoutDoc | null | undefined): number {
  // Heights of 0 carry no measure and would pull the median down.
  const heights = doc?.segments.flatMap(({ regions }) => regions.map(medianFaceH)).filter((h) => h > 0) ?? [];
  return heights.length > 0 ? upperMedian(heights) : DEFAULT_FACE_H;
}

/** A click as a box of the size that faces have in this interview. */
export const clickAt = (doc: LayoutDoc, x: number, y: number, t: number): AddedClick => ({
  t,
  ...squareBox(
    { x: clamp(x, 0, 1), y: clamp(y, 0, 1), h: placedFaceH(doc) },
    doc.sourceWidth,
    doc.sourceHeight,
  ),
});

/** Follows the face through the span; where it wasn't followed, the crop stands on the fallback. */
export function trackedRegion(
  doc: LayoutDoc,
  track: number,
  followed: Followed,
  { x, y, h }: Omit<FaceSample, 't'>,
  start: number,
  end: number,
): LayoutRegion {
  // Both ends count as inside, so a sample right on a cut can serve the segments on both sides.
  const inside = followed?.samples.filter(({ t }) => t >= start && t <= end) ?? [];
  // Without samples the fallback becomes the only one, so that the region has at least one
  // keyframe.
  const face = inside.length > 0 ? inside : [{ t: start, x, y, h }];
  const centres: FaceSample[] = [];
  // The distance is measured from the last sample that was kept: of 0, 0.4, 0.8 and 1.2 only 0 and
  // 1.2 become keyframes. All of them stay in `face`.
  for (const sample of face)
    if (centres.length === 0 || sample.t - centres.at(-1)!.t >= KEYFRAME_EVERY_SEC) centres.push(sample);
  return { ...restRegion(doc, track, centres), face };
}

export const nearestInTime = <T extends { t: number }>(items: readonly T[], t: number): T | undefined =>
  nearestBy(items, (item) => Math.abs(item.t - t));

/**
 * Counts on a person having at least one click.
 */
const nearestClick = ({ clicks }: AddedPerson, t: number): AddedClick =>
  nearestInTime(clicks, t) ?? clicks[0]!;

/**
 * The click nearest to the middle of the span is the fallback, so a person who was clicked at
 * several times stands where they were clicked closest to this shot.
 */
export const addedRegion = (
  doc: LayoutDoc,
  person: AddedPerson,
  followed: Followed,
  start: number,
  end: number,
): LayoutRegion =>
  trackedRegion(doc, person.track, followed, nearestClick(person, middleOf({ start, end })), start, end);

/** After a follow run: the person's automatic regions take its path, and keep their zoom. */
export function upgradeAddedRegions(doc: LayoutDoc, person: AddedPerson, followed: Followed): LayoutDoc {
  // Regions placed by hand are left out, so a follow run never moves them.
  const isTheirs = (region: LayoutRegion): boolean => region.track === person.track && isAuto(region);
  const restW = restDims(doc, 'single').w;
  const rebuilt = (segment: LayoutSegment, old: LayoutRegion): LayoutRegion => {
    // A rebuilt region comes with slot 0, so the old slot is put back to keep the person in the
    // same pane.
    const region = { ...addedRegion(doc, person, followed, segment.start, segment.end), slot: old.slot };
    // The zoom is read from the old width, which must be above 0 because it is divided by. With a
    // width at rest of 0.6, an old one of 0.3 gives an amount of 2.
    const isZoomed = segment.layout === 'single' && old.w > 0 && Math.abs(old.w - restW) > FLOAT_NOISE;
    return isZoomed
      ? segmentAtTarget(doc, { ...segment, regions: [region] }, { amount: restW / old.w }).regions[0]!
      : region;
  };
  return mapSegments(doc, (segment) =>
    segment.regions.some(isTheirs)
      ? {
          ...segment,
          regions: segment.regions.map((region) => (isTheirs(region) ? rebuilt(segment, region) : region)),
        }
      : segment,
  );
}

/**
 * The spans include both ends. Without a follow run nothing is inside.
 */
export const inSpans = (followed: Followed, t: number): boolean =>
  followed?.spans.some(([start, end]) => start <= t && t <= end) ?? false;

export function addedCentreAt(person: AddedPerson, followed: Followed, t: number): { x: number; y: number } {
  // Samples count only inside a followed span. In a gap the nearest sample may come from before
  // the face was lost, so the nearest click is taken instead, as it is when there are no samples.
  const { x, y } =
    (followed && inSpans(followed, t) && nearestInTime(followed.samples, t)) || nearestClick(person, t);
  return { x, y };
}

/**
 * A click vouches for the person up to a second before and after it, even where the follow run has
 * no span.
 */
export const seenAt = ({ clicks }: AddedPerson, followed: Followed, t: number): boolean =>
  inSpans(followed, t) || clicks.some((click) => Math.abs(click.t - t) <= SEEN_NEAR_CLICK_SEC);

/**
 * Added people who are already framed are listed once, at their first place in the order.
 */
export const streetPeopleIn = (doc: LayoutDoc | null | undefined, added: Added): number[] => [
  ...new Set([...peopleIn(doc), ...(added ?? []).map(({ track }) => track)]),
];

/** Every face of an interview: those that are framed, those that were added, and those that the engine had framed. */
export const faceTracks = (
  doc: LayoutDoc | null | undefined,
  draft: LayoutDoc | null | undefined,
  { added }: { added?: Added },
): number[] => [...new Set([...streetPeopleIn(doc, added), ...peopleIn(draft)])];

/**
 * A face that is both in the document and in the draft counts once.
 */
export const peopleFound = (
  doc: LayoutDoc | null | undefined,
  draft: LayoutDoc | null | undefined,
  added: Added,
): number => faceTracks(doc, draft, { added }).length;

export const addedPersonFor = (added: Added, track: number): AddedPerson | undefined =>
  added?.find((person) => person.track === track);

/** The track of a face that the engine had found already, so that a click on it adds nobody twice. */
export function detectedFaceAt(doc: LayoutDoc, click: AddedClick): number | null {
  const isHit = (region: LayoutRegion): boolean => {
    // Added people are passed over, since this looks only for faces that the engine found itself.
    const face = !isAddedTrack(region.track) && faceAt(region, click.t);
    return !!face && iou(squareBox(face, doc.sourceWidth, doc.sourceHeight), click) > SAME_FACE_IOU;
  };
  // Only the segment on screen at the time of the click is searched. A click in a gap, or one that
  // hits no face, gives null.
  return segmentHolding(doc, click.t)?.regions.find(isHit)?.track ?? null;
}
