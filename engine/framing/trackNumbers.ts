import { cropDimsForRatio, SINGLE_RATIO } from '../../shared/framing/cropDims.ts';
import { ADDED_TRACK_BASE } from '../../shared/framing/tracks.ts';
import type { Scan, Sighting } from '../scan/scan.ts';
import { usualPlace } from './faceAtTime.ts';

/** In crop widths: one held crop serves a person whose places in two shots are no further apart. */
const SAME_PLACE = 0.12;

/**
 * The track of each sighting. "Lock on" holds one crop for each track, so with `byPlace` somebody whom two cameras show
 * at different places gets a track for each place. The place where they are seen longest has the person's own number.
 */
export function trackNumbers({ width, height, sightings }: Scan, byPlace: boolean): Map<Sighting, number> {
  const crop = cropDimsForRatio(width, height, SINGLE_RATIO);
  const tracks = new Map<Sighting, number>();
  const places = new Map<number, Sighting[]>();
  let next = sightings.reduce((most, { person }) => Math.max(most, person + 1), 0);
  for (const sighting of sightings.toSorted((a, b) => b.samples.length - a.samples.length)) {
    const own = places.get(sighting.person) ?? [];
    const { x, y } = usualPlace(sighting);
    const same = own.find(
      (other) =>
        !byPlace ||
        (Math.abs(usualPlace(other).x - x) <= crop.w * SAME_PLACE &&
          Math.abs(usualPlace(other).y - y) <= SAME_PLACE),
    );
    // Higher numbers mean people whom the user added.
    tracks.set(
      sighting,
      same ? tracks.get(same)! : (own.length === 0 ? sighting.person : next++) % ADDED_TRACK_BASE,
    );
    if (!same) places.set(sighting.person, [...own, sighting]);
  }
  return tracks;
}
