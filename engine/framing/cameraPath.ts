import { median } from '../../shared/framing/median.ts';
import { clamp } from '../../shared/general/clamp.ts';
import { movingMean, type Run, stepsIn } from './steps.ts';

interface Leeway {
  /** The camera holds still while its subject stays this close to where it points. */
  rest: number;
  /** It never lets the subject get further away than this. */
  most: number;
}

const SHORTEST_HOLD_SEC = 1.2;
/** Somebody who takes longer than this to cross the resting zone is sitting, not walking. */
const SLOWEST_WALK_SEC = 8;
const EASE_SEC = 0.5;

/** Twice the moving mean: movements begin and end softly. */
const eased = (values: readonly number[], reach: number): number[] =>
  movingMean(movingMean(values, reach), reach);

/** A walk passes evenly through the zone; somebody who sits stays in one part of it, or sways. */
function isWalk(values: readonly number[], rest: number): boolean {
  const third = Math.ceil(values.length / 3);
  const [first, last] = [median(values.slice(0, third)), median(values.slice(-third))];
  const middle = median(values.slice(third, -third));
  const isEven = Math.abs(middle - (first + last) / 2) < Math.abs(last - first) * 0.35;
  return values.length < stepsIn(SLOWEST_WALK_SEC) && Math.abs(last - first) > rest * 0.7 && isEven;
}

/** The stretches in which the subject stays put, each with the place for the camera. */
function holdsOf(subject: readonly number[], rest: number, before: number | undefined): Run<number>[] {
  const holds: Run<number>[] = [];
  for (let from = 0; from < subject.length; ) {
    let [to, low, high] = [from, subject[from]!, subject[from]!];
    for (
      ;
      to < subject.length && Math.max(high, subject[to]!) - Math.min(low, subject[to]!) <= 2 * rest;
      to++
    )
      [low, high] = [Math.min(low, subject[to]!), Math.max(high, subject[to]!)];
    const values = subject.slice(from, to);
    const isAll = values.length === subject.length;
    if (!isAll && (values.length < stepsIn(SHORTEST_HOLD_SEC) || isWalk(values, rest))) {
      from += 1;
      continue;
    }
    const usual = isAll ? clamp(median(values), high - rest, low + rest) : median(values);
    // Staying where it was is better than being exact.
    const earlier = holds.at(-1)?.value ?? before;
    const value = earlier !== undefined && Math.abs(earlier - usual) <= rest / 2 ? earlier : usual;
    // The way into and out of the zone belongs to the movement.
    const isAway = (step: number): boolean => Math.abs(subject[step]! - value) > rest / 2;
    const hold = { from, to, value };
    while (from > 0 && hold.from < to && isAway(hold.from)) hold.from++;
    while (to < subject.length && hold.to > hold.from && isAway(hold.to - 1)) hold.to--;
    holds.push(hold);
    from = Math.max(from + 1, hold.to);
  }
  return holds;
}

/**
 * Where the camera points at each step, along one axis: still while its subject stays put, and smoothly along with it
 * in between. It knows the future, so it never lags. `before` is where it pointed in an earlier shot of the subject.
 */
export function cameraPath(subject: readonly number[], { rest, most }: Leeway, before?: number): number[] {
  const steady = movingMean(subject, 1);
  const wanted = [...steady];
  const holds = holdsOf(steady, rest, before);
  holds.forEach(({ from, to, value }, index) => {
    // Leaning away and back again is no reason to move, as long as the face stays in the crop.
    const last = holds[index - 1];
    const returns =
      last?.value === value && steady.slice(last.to, from).every((at) => Math.abs(at - value) <= most);
    wanted.fill(value, returns ? last.to : from, to);
  });
  const smooth = eased(wanted, stepsIn(EASE_SEC));
  // Easing cuts the corners of quick movements; there the camera is pulled along.
  const pulls = smooth.map((at, step) => clamp(at, steady[step]! - most, steady[step]! + most) - at);
  return eased(pulls, 1).map((pull, step) => smooth[step]! + pull);
}
