import { mergeSpans } from '../../shared/cuts/spans.ts';
import { SCAN_TRACKS_MAX } from '../../shared/street/faceScan.ts';
import type { Scan } from './scan.ts';

/** The page draws boxes and saves them with the project: every second sample is enough for that. */
const EVERY = 2;

/** A scan as the host expects it of the pass "facescan": one track for each of the most prominent people. */
export function faceTracks({ width, height, sampleFps, sightings }: Scan, maxPeople = SCAN_TRACKS_MAX) {
  const people = [...new Set(sightings.map(({ person }) => person))]
    .sort((a, b) => a - b)
    .slice(0, maxPeople);
  const tracks = people.map((track) => {
    const own = sightings.filter(({ person }) => person === track);
    const samples = own.flatMap((sighting) => sighting.samples.filter((_, index) => index % EVERY === 0));
    return { track, spans: mergeSpans(own), samples: samples.map(({ t, x, y, h }) => ({ t, x, y, h })) };
  });
  return { version: 1, width, height, fps: sampleFps / EVERY, tracks };
}
