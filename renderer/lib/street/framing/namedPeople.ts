/*
 * Rewrites the segments of a layout whose tracks should no longer be shown. restrictToPeople puts
 * one region of a kept track where a segment shows somebody else, and restoreDraftWhere fills an
 * added person's segments from the engine's draft. Both judge a segment by its midpoint. In
 * restrictToPeople the region is borrowed from another segment if need be, then passes through
 * placedWhereSeen, which shifts its crop by as much as the face has moved.
 */
import { isAddedTrack, isWholeShot } from '../../../../shared/framing/tracks.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type {
  FaceSample,
  LayoutDoc,
  LayoutRegion,
  LayoutSegment,
} from '../../../../shared/records/framing.ts';
import { middleOf } from '../../../../shared/records/time.ts';
import { segmentAtTarget } from '../../framing/punchIn.ts';
import { PUNCH_REST_TARGET, type PunchTarget } from '../../framing/punchLevels.ts';
import { mapSegments } from '../../framing/segments.ts';
import { regionForTrack } from '../../framing/setRegionFollow.ts';
import { type SpeakerTurn, turnAt } from '../turns/speakerTurns.ts';
import { restRegion, upperMedian } from './faceGeometry.ts';
import { nearestBy, peopleIn, secondsFrom, segmentHolding } from './streetDoc.ts';

/** Where the face scan saw the person of a track within a span. */
export type Sightings = (track: number, start: number, end: number) => readonly FaceSample[];

interface Keep {
  /** Person id → the track that shows them. */
  tracks: ReadonlyMap<string, number>;
  /**
   * Asked for the speaker at a segment's midpoint when none of its regions shows a kept track.
   */
  turns: readonly SpeakerTurn[];
}

/** A lent region comes from another moment, when the person may have stood elsewhere. */
export function placedWhereSeen(
  region: LayoutRegion,
  sightings: readonly FaceSample[],
  t: number,
): LayoutRegion {
  if (sightings.length === 0) return region;
  const typical = (key: 'x' | 'y' | 'h'): number => upperMedian(sightings.map((sample) => sample[key]));
  const seen = { t, x: typical('x'), y: typical('y'), h: typical('h') };
  const [first] = region.keyframes;
  if (!first) return { ...region, face: [seen] };
  const { w = region.w, h = region.h } = first;
  // Without a face the crop's middle stands in, and y counts as unmoved. A crop at x 0.2 with w
  // 0.3 has its middle at 0.35, so a face seen at 0.6 moves it to 0.45; the clamp stops it at 0.7,
  // where it meets the frame's edge.
  const was = region.face?.[0] ?? { x: first.x + w / 2, y: seen.y };
  const moved = {
    ...first,
    x: clamp(first.x + seen.x - was.x, 0, 1 - w),
    y: clamp(first.y + seen.y - was.y, 0, 1 - h),
  };
  // One keyframe is left, so the crop stands still: later ones would follow movement from the
  // other moment.
  return { ...region, keyframes: [moved], face: [seen] };
}

const isDetected = (track: number): boolean => !isAddedTrack(track) && !isWholeShot(track);

const nearestDetected = (draft: LayoutDoc, t: number): LayoutSegment | undefined =>
  nearestBy(
    draft.segments.filter(
      ({ layout, regions: [first] }) => layout === 'single' && first && isDetected(first.track),
    ),
    (segment) => secondsFrom(segment, t),
  );

/**
 * The lowest detected track, or 0 if the draft has none, held at the middle of the picture.
 */
function centredRest(doc: LayoutDoc, draft: LayoutDoc, t: number): LayoutRegion {
  const detected = peopleIn(draft).filter(isDetected);
  return restRegion(doc, detected.length > 0 ? Math.min(...detected) : 0, [{ t, x: 0.5, y: 0.5 }]);
}

/** Gives the frames of an added person who is removed back to the engine's draft. */
export const restoreDraftWhere = (doc: LayoutDoc, draft: LayoutDoc, track: number): LayoutDoc =>
  mapSegments(doc, (segment) => {
    if (segment.layout !== 'single' || segment.regions[0]?.track !== track) return segment;
    const t = middleOf(segment);
    const there = segmentHolding(draft, t);
    // The draft's own segment serves unless it shows an added person itself; then the nearest
    // single detected face does.
    const drafted = there?.regions.every((region) => !isAddedTrack(region.track))
      ? there
      : nearestDetected(draft, t);
    if (drafted)
      return {
        ...segment,
        layout: drafted.layout,
        regions: drafted.regions.map((region) => ({ ...region })),
      };
    // With no detected face to borrow, a segment that the draft covers gets the centred rest, and
    // one that it doesn't stays.
    return there ? { ...segment, regions: [centredRest(doc, draft, t)] } : segment;
  });

function nearestKept(doc: LayoutDoc, kept: ReadonlySet<number>, t: number): number | undefined {
  const shown = doc.segments.flatMap((segment) =>
    segment.regions.flatMap(({ track }) =>
      kept.has(track) ? { track, distance: secondsFrom(segment, t) } : [],
    ),
  );
  // nearestBy keeps the first of equals, so the sort gives a tie to the lowest track.
  return nearestBy(
    shown.sort((a, b) => a.track - b.track),
    ({ distance }) => distance,
  )?.track;
}

/** Once faces have names, whatever shows a passer-by shows a named person instead. */
export function restrictToPeople(
  doc: LayoutDoc,
  { tracks, turns }: Keep,
  draft: LayoutDoc,
  target?: PunchTarget | null,
  seen?: Sightings | null,
): LayoutDoc {
  const kept = new Set(tracks.values());
  if (kept.size === 0) return doc;
  return mapSegments(doc, (segment) => {
    if (segment.regions.every(({ track }) => kept.has(track) || isWholeShot(track))) return segment;
    const t = middleOf(segment);
    // From the closest evidence to the weakest: a kept person already in the segment, the one
    // speaking, then the nearest shown in this layout, then in the draft.
    const track =
      segment.regions.find((region) => kept.has(region.track))?.track ??
      tracks.get(turnAt(turns, t)?.person ?? '') ??
      nearestKept(doc, kept, t) ??
      nearestKept(draft, kept, t);
    // Compared with undefined because 0 is a valid track.
    const lent = track !== undefined && (regionForTrack(doc, track, t) ?? regionForTrack(draft, track, t));
    if (!lent) return segment;
    const region = placedWhereSeen(lent, seen?.(track, segment.start, segment.end) ?? [], t);
    const single: LayoutSegment = { ...segment, layout: 'single', regions: [region] };
    // A segment without a punch gets the rest level, so the swap adds no zoom of its own.
    return target ? segmentAtTarget(doc, single, segment.punch ? target : PUNCH_REST_TARGET) : single;
  });
}
