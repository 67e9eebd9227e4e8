import { lengthOf, type Span } from '../../shared/records/time.ts';
import type { Scan, Sighting } from '../scan/scan.ts';
import { usualPlace } from './faceAtTime.ts';

/** As a fraction of the frame's height. Smaller faces are a crowd, or pictures on a slide. */
const SMALLEST_FACE = 0.03;
/** Beside a face that is so many times larger, somebody is in the background. */
const BACKGROUND = 2.6;
const SHORTEST_SEC = 0.6;

export const sharedSec = (a: Span, b: Span): number =>
  Math.max(0, Math.min(a.end, b.end) - Math.max(a.start, b.start));

/** For each shot, the sightings of the people who may be framed. */
export function castOf({ shots, sightings }: Scan): Sighting[][] {
  const seen = shots.map((): Sighting[] => []);
  for (const sighting of sightings) {
    const isLongEnough = lengthOf(sighting) >= Math.min(SHORTEST_SEC, lengthOf(shots[sighting.shot]!) / 2);
    if (isLongEnough && usualPlace(sighting).h >= SMALLEST_FACE) seen[sighting.shot]!.push(sighting);
  }
  return seen.map((all) =>
    all.filter(
      (one) =>
        !all.some(
          (other) =>
            usualPlace(other).h > usualPlace(one).h * BACKGROUND &&
            sharedSec(one, other) > lengthOf(one) * 0.8,
        ),
    ),
  );
}
