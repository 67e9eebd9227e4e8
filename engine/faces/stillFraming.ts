import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import type { Face } from './detector.ts';
import { type FindFacesOptions, findFaces } from './findFaces.ts';
import { shotsOf } from './shotsOf.ts';
import { stillCrops } from './stillCrops.ts';

/** The largest, surest faces of a frame. */
const foremost = (faces: readonly Face[], most: number | null): Face[] =>
  faces.toSorted((a, b) => b.h * b.score - a.h * a.score).slice(0, most ?? faces.length);

/**
 * Framing for a clip that has none: a still 9:16 crop around the people of each shot, of whom at most `maxPeople`
 * count. Stretches are in the file's seconds, in order.
 */
export async function stillFraming(
  path: string,
  stretches: readonly Span[],
  maxPeople: number | null,
  options: FindFacesOptions,
): Promise<ReframeTimeline> {
  const shots = shotsOf(stretches);
  const found = await findFaces(
    path,
    shots.flatMap(({ looks }) => looks),
    options,
  );
  const { width, height, pixelAspect } = options.video;
  return stillCrops(
    Math.round(width * pixelAspect),
    height,
    shots.map(({ start, end, looks }) => ({
      start,
      end,
      frames: found.filter(({ t }) => looks.includes(t)).map(({ faces }) => foremost(faces, maxPeople)),
    })),
  );
}
