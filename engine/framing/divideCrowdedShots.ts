import { roundMs, type Span } from '../../shared/records/time.ts';
import type { Scan, Sighting } from '../scan/scan.ts';

/** Sightings times seconds. */
const MOST_PER_SHOT = 20_000;
const PIECE_SEC = 60;

/**
 * The scan with long shots that very many people pass through divided into minutes. Framing keeps values for each
 * sighting at each step of its shot: an hour's walk through a town would else take a gigabyte.
 */
export function divideCrowdedShots(scan: Scan): Scan {
  const byShot = scan.shots.map((): Sighting[] => []);
  for (const sighting of scan.sightings) byShot[sighting.shot]!.push(sighting);
  const shots: Span[] = [];
  const sightings: Sighting[] = [];
  scan.shots.forEach((shot, index) => {
    const length = shot.end - shot.start;
    const count =
      byShot[index]!.length * length > MOST_PER_SHOT ? Math.max(1, Math.floor(length / PIECE_SEC)) : 1;
    for (let piece = 0; piece < count; piece++) {
      const start = roundMs(shot.start + piece * PIECE_SEC);
      const end = piece === count - 1 ? shot.end : roundMs(start + PIECE_SEC);
      for (const sighting of byShot[index]!.filter((one) => one.start < end && one.end > start)) {
        const samples =
          count === 1 ? sighting.samples : sighting.samples.filter(({ t }) => t >= start && t < end);
        const span = { start: Math.max(start, sighting.start), end: Math.min(end, sighting.end) };
        if (samples.length > 0) sightings.push({ ...sighting, ...span, shot: shots.length, samples });
      }
      shots.push({ start, end });
    }
  });
  return { ...scan, shots, sightings };
}
