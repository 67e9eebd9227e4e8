import type { Span } from '../../shared/records/time.ts';
import type { Sighting } from '../scan/scan.ts';
import { movingMean, STEP_SEC, stepCount, stepsIn } from './steps.ts';

// Movement is the change of a mouth's opening from one sample to the next, as a fraction of the face's height.
/** A laugh or a slip of the mesh must not outweigh several syllables. */
const LARGEST_CHANGE = 0.025;
/** About what a talking mouth does. */
const TALKING = 0.01;
/** The most that is put down to the mesh's own trembling on a face. */
const MOST_NOISE = 0.003;
const WINDOW_SEC = 0.7;

const quantile = (sorted: readonly number[], part: number): number =>
  sorted[Math.floor(sorted.length * part)] ?? 0;

/** The mean movement around each step of the shot; null where the mouth wasn't seen. */
function movement({ samples }: Sighting, shot: Span): (number | null)[] {
  const changes = new Array<number>(stepCount(shot)).fill(0);
  const counts = [...changes];
  samples.forEach(({ t, mouth }, index) => {
    const before = samples[index - 1];
    if (mouth === null || !before || before.mouth === null || t - before.t > 0.25) return;
    const step = Math.floor(((t + before.t) / 2 - shot.start) / STEP_SEC);
    if (step < 0 || step >= changes.length) return;
    changes[step]! += Math.min(LARGEST_CHANGE, Math.abs(mouth - before.mouth));
    counts[step]! += 1;
  });
  const reach = stepsIn((WINDOW_SEC - STEP_SEC) / 2);
  const seen = movingMean(counts, reach);
  return movingMean(changes, reach).map((sum, step) => (seen[step]! > 0.25 ? sum / seen[step]! : null));
}

/**
 * How much each mouth moves at each step of its shot: 0 is still, about 1 is talking, null is unknown. People differ
 * in how wide they open it, and faces in how much the mesh trembles on them, so each is partly measured by itself.
 */
export function mouthActivity(
  sightings: readonly Sighting[],
  shots: readonly Span[],
): Map<Sighting, (number | null)[]> {
  const moved = sightings.map((sighting) => movement(sighting, shots[sighting.shot]!));
  const scales = new Map<number, { noise: number; talking: number }>();
  for (const person of new Set(sightings.map((sighting) => sighting.person))) {
    const own = moved.filter((_, index) => sightings[index]!.person === person);
    const sorted = own
      .flat()
      .filter((value) => value !== null)
      .sort((a, b) => a - b);
    const lively = Math.max(TALKING / 2, quantile(sorted, 0.9));
    scales.set(person, {
      noise: Math.min(MOST_NOISE, quantile(sorted, 0.15)),
      talking: Math.sqrt(lively * TALKING) * 0.7,
    });
  }
  return new Map(
    sightings.map((sighting, index) => {
      const { noise, talking } = scales.get(sighting.person)!;
      return [sighting, moved[index]!.map((value) => value && Math.max(0, value - noise) / talking)];
    }),
  );
}
