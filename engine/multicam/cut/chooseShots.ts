import type { Shot } from '../../../shared/records/multicam.ts';
import { roundMs } from '../../../shared/records/time.ts';
import { STEP_SEC, stepAt, type Wish } from './wishes.ts';

export interface Rules {
  cameras: number;
  endSec: number;
  shortestShotSec: number;
  /** The camera that shows everybody, if there is one. */
  wide: number | null;
  /** What the wide shot costs in place of the wished one, as a share of what any other does. */
  wideCost: number;
  hasPicture(camera: number, start: number, end: number): boolean;
}

// Costs are seconds of missing the talker.
const CUT_COST = 0.2;
/** Only a camera without picture is worse than a shot that is too short. */
const TOO_SHORT_COST = 1e4;
const NO_PICTURE_COST = 1e6;

/** The camera of each step along the cheapest cut in which every shot lasts at least `least` steps. */
function cheapestCut(costs: readonly Float64Array[], steps: number, least: number): Int16Array {
  const sums = costs.map((own) => {
    const sum = new Float64Array(steps + 1);
    for (let step = 0; step < steps; step++) sum[step + 1] = sum[step]! + own[step]!;
    return sum;
  });
  // For each camera and step: the cheapest cut whose last shot, on that camera, may end there, and where it began.
  const best = costs.map(() => new Float64Array(steps + 1).fill(Number.POSITIVE_INFINITY));
  const began = costs.map(() => new Int32Array(steps + 1));
  const cheapest = new Float64Array(steps + 1);
  const cheapestCamera = new Int16Array(steps + 1);
  for (let end = 1; end <= steps; end++) {
    cheapest[end] = Number.POSITIVE_INFINITY;
    for (const [camera, sum] of sums.entries()) {
      const offer = (cost: number, from: number): void => {
        if (cost >= best[camera]![end]!) return;
        best[camera]![end] = cost;
        began[camera]![end] = from;
      };
      const newShot = (from: number): number => cheapest[from]! + CUT_COST + sum[end]! - sum[from]!;
      offer(best[camera]![end - 1]! + costs[camera]![end - 1]!, began[camera]![end - 1]!);
      if (end >= least) offer(newShot(end - least), end - least);
      offer(newShot(end - 1) + TOO_SHORT_COST, end - 1);
      if (best[camera]![end]! >= cheapest[end]!) continue;
      cheapest[end] = best[camera]![end]!;
      cheapestCamera[end] = camera;
    }
  }
  const chosen = new Int16Array(steps);
  for (let end = steps; end > 0; ) {
    const camera = cheapestCamera[end]!;
    const from = began[camera]![end]!;
    chosen.fill(camera, from, end);
    end = from;
  }
  return chosen;
}

/** What is wished in one step, and the camera that can show it. */
interface Wished extends Pick<Wish, 'reason' | 'weight'> {
  camera: number;
}

/** Why a shot is on its camera: for what most of it was wished. */
function reasonOf(camera: number, wished: readonly Wished[], wide: number | null): string {
  const missed = new Set(wished.map((wish) => wish.camera).filter((other) => other !== camera));
  const votes = { auto: 0, crosstalk: 0, fallback: 0 };
  for (const wish of wished) {
    if (wish.camera === camera) votes[wish.reason] += wish.weight;
    // The wide shot also stands for several people in quick turns.
    else if (camera === wide) votes[missed.size > 1 ? 'crosstalk' : wish.reason] += wish.weight;
  }
  return Object.entries(votes).reduce((most, vote) => (vote[1] > most[1] ? vote : most))[0];
}

/** The shots that come closest to the wishes within the rules. They tile the master. */
export function chooseShots(wishes: readonly Wish[], rules: Rules): Shot[] {
  const { endSec, wide, wideCost, hasPicture } = rules;
  // The last step takes the rest: rounding up would let the last shot be too short.
  const steps = Math.max(1, Math.floor(endSec / STEP_SEC + 1e-6));
  const secAt = (step: number): number => (step === steps ? endSec : roundMs(step * STEP_SEC));
  const wishAt = new Array<Wish>(steps).fill(wishes[0]!);
  for (const wish of wishes) wishAt.fill(wish, stepAt(wish.start), stepAt(wish.end));
  const wished = wishAt.map(({ cameras, reason, weight }, step): Wished => {
    const recording = cameras.find((camera) => hasPicture(camera, secAt(step), secAt(step + 1)));
    return { camera: recording ?? cameras[0]!, reason, weight };
  });
  const costs = Array.from({ length: rules.cameras }, (_, camera) =>
    Float64Array.from(wished, (wish, step) => {
      if (!hasPicture(camera, secAt(step), secAt(step + 1))) return NO_PICTURE_COST;
      return camera === wish.camera ? 0 : STEP_SEC * wish.weight * (camera === wide ? wideCost : 1);
    }),
  );
  const chosen = cheapestCut(costs, steps, stepAt(rules.shortestShotSec));
  const starts = [...chosen.keys()].filter((step) => chosen[step] !== chosen[step - 1]);
  return starts.map((from, index) => {
    const [to, camera] = [starts[index + 1] ?? steps, chosen[from]!];
    return {
      start: secAt(from),
      end: secAt(to),
      camera,
      reason: reasonOf(camera, wished.slice(from, to), wide),
    };
  });
}
