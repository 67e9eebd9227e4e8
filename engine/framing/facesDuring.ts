import { firstWhere } from '../../shared/cuts/firstWhere.ts';
import { roundHalfUp } from '../../shared/framing/rounding.ts';
import type { SeenFace } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import type { Scan, Sighting } from '../scan/scan.ts';
import { sharedSec } from './castOf.ts';
import { usualPlace } from './faceAtTime.ts';

/**
 * Everybody who is in the picture during a part of a shot, also those whom the framing leaves out. Somebody who only
 * looks away meanwhile counts: they are seen before and after it.
 */
export function facesDuring(
  span: Span,
  cast: readonly Sighting[],
  tracks: ReadonlyMap<Sighting, number>,
  { width, height }: Pick<Scan, 'width' | 'height'>,
): SeenFace[] {
  const people = [...new Set(cast.map(({ person }) => person))].sort((a, b) => a - b);
  return people.flatMap((person) => {
    const own = cast.filter((sighting) => sighting.person === person);
    if (own.every(({ end }) => end <= span.start) || own.every(({ start }) => start >= span.end)) return [];
    const [nearest] = own.toSorted((a, b) => sharedSec(b, span) - sharedSec(a, span));
    const { samples } = nearest!;
    const within = samples.slice(
      firstWhere(samples, ({ t }) => t >= span.start),
      firstWhere(samples, ({ t }) => t >= span.end),
    );
    const { x, y, h } = usualPlace(within.length > 0 ? { samples: within } : nearest!);
    return {
      person,
      track: tracks.get(nearest!)!,
      x: roundHalfUp(x * width),
      y: roundHalfUp(y * height),
      h: roundHalfUp(h * height),
    };
  });
}
