import type { ReframeTimeline } from '../../shared/records/framing.ts';
import type { Span } from '../../shared/records/time.ts';
import { type FindFacesOptions, findFaces } from './findFaces.ts';
import { stillCrops } from './stillCrops.ts';

/** A face is looked for about this often: often enough to forgive a blink or a turned head. */
const LOOK_EVERY_SEC = 3;
const MOST_LOOKS = 90;

/** The moments to look at in a stretch: its middle, or evenly spread ones without its very edges. */
const looksAt = ({ start, end }: Span, everySec: number): number[] => {
  const count = Math.max(1, Math.round((end - start) / everySec));
  return Array.from({ length: count }, (_, index) => start + ((end - start) * (index + 0.5)) / count);
};

/**
 * Framing for a clip that has none: a still 9:16 crop around the people of each stretch. Stretches are in clip
 * seconds, in order; `offsetSec` is where the clip begins in the file.
 */
export async function stillFraming(
  path: string,
  stretches: readonly Span[],
  offsetSec: number,
  options: FindFacesOptions,
): Promise<ReframeTimeline> {
  const totalSec = stretches.reduce((sum, { start, end }) => sum + end - start, 0);
  const everySec = Math.max(LOOK_EVERY_SEC, totalSec / MOST_LOOKS);
  const looks = stretches.map((stretch) => looksAt(stretch, everySec).map((t) => t + offsetSec));
  const seen = new Map(
    (await findFaces(path, looks.flat(), options)).map(({ t, faces }) => [t, faces] as const),
  );
  const { width, height, pixelAspect } = options.video;
  return stillCrops(
    Math.round(width * pixelAspect),
    height,
    stretches.map((stretch, index) => ({
      ...stretch,
      frames: (looks[index] ?? []).flatMap((t) => {
        const faces = seen.get(t);
        return faces ? [faces] : [];
      }),
    })),
  );
}
