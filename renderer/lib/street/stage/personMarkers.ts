import { regionRectAt } from '../../../../shared/framing/rectAt.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type { LayoutDoc } from '../../../../shared/records/framing.ts';
import type { AddedPerson } from '../../../../shared/records/streetProject.ts';
import { trackCenterNear } from '../../framing/peopleOnScreen.ts';
import { addedCentreAt, addedPersonFor, seenAt, streetPeopleIn } from '../framing/addedPeople.ts';
import { segmentHolding } from '../framing/streetDoc.ts';
import type { Follows } from '../master/masterFaces.ts';
import { framedSpans, nearestSighting } from '../master/masterTracks.ts';

/** In fractions of the crop; a point outside it is held at its edge. */
interface CropPoint {
  x: number;
  y: number;
  offscreen: boolean;
}

interface PersonMarker extends CropPoint {
  track: number;
  /** When the place was seen; null for an added person, who is seen right now. */
  framedSec: number | null;
}

function pointInCrop(
  point: { x: number; y: number },
  crop: { x: number; y: number; w: number; h: number },
): CropPoint {
  if (!(crop.w > 0 && crop.h > 0)) return { x: 0.5, y: 0.5, offscreen: true };
  const [x, y] = [(point.x - crop.x) / crop.w, (point.y - crop.y) / crop.h];
  return { x: clamp(x, 0, 1), y: clamp(y, 0, 1), offscreen: x < 0 || x > 1 || y < 0 || y > 1 };
}

const nearestFramedAt = (doc: LayoutDoc, track: number, t: number): number =>
  nearestSighting(framedSpans(doc, track), t) ?? t;

/** Where everybody stands who is not the one in the frame. */
export function personMarkers(
  doc: LayoutDoc,
  added: readonly AddedPerson[] | undefined,
  follows: Follows,
  t: number,
): PersonMarker[] {
  const segment = segmentHolding(doc, t);
  const shown = segment?.layout === 'single' && segment.regions[0];
  if (!shown) return [];
  const crop = regionRectAt(shown, t);
  return streetPeopleIn(doc, added).flatMap((track) => {
    if (track === shown.track) return [];
    const person = addedPersonFor(added, track);
    const point = person
      ? seenAt(person, follows(track), t) && addedCentreAt(person, follows(track), t)
      : trackCenterNear(doc, track, t);
    const framedSec = person ? null : nearestFramedAt(doc, track, t);
    return point ? [{ track, framedSec, ...pointInCrop(point, crop) }] : [];
  });
}

/** A marker's height with some air, as a fraction of a small stage's. */
const MARKER_ROOM = 0.075;

/** People who stand on one side are all held at the same edge, where one marker would hide the others. */
export function spreadMarkers(markers: readonly PersonMarker[]): PersonMarker[] {
  const placed: PersonMarker[] = [];
  for (const marker of markers) {
    const step = marker.y > 0.6 ? -MARKER_ROOM : MARKER_ROOM;
    let { y } = marker;
    while (
      placed.some((other) => Math.abs(other.x - marker.x) < 0.3 && Math.abs(other.y - y) < MARKER_ROOM * 0.99)
    )
      y += step;
    placed.push({ ...marker, y: clamp(y, 0, 1) });
  }
  return placed;
}
