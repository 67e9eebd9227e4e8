import type { Span } from '../../shared/records/time.ts';

/** Who is shown is decided for steps of this length, counted from the start of each shot. */
export const STEP_SEC = 0.1;

export const stepsIn = (sec: number): number => Math.round(sec / STEP_SEC);

export const stepCount = ({ start, end }: Span): number => Math.max(1, stepsIn(end - start));

/** The middle of a step, in source seconds. */
export const timeOfStep = (shot: Span, step: number): number => shot.start + (step + 0.5) * STEP_SEC;

/** Steps `from` up to but not including `to` that hold one value. */
export interface Run<T> {
  from: number;
  to: number;
  value: T;
}

export function runsOf<T>(values: ArrayLike<T>, same: (a: T, b: T) => boolean = Object.is): Run<T>[] {
  const runs: Run<T>[] = [];
  for (let step = 0; step < values.length; step++) {
    const last = runs.at(-1);
    if (last && same(last.value, values[step]!)) last.to = step + 1;
    else runs.push({ from: step, to: step + 1, value: values[step]! });
  }
  return runs;
}

/** Each value replaced by the mean of those within `reach` steps of it. */
export function movingMean(values: readonly number[], reach: number): number[] {
  const sums = [0];
  for (const value of values) sums.push(sums.at(-1)! + value);
  return values.map((_, step) => {
    const [from, to] = [Math.max(0, step - reach), Math.min(values.length, step + reach + 1)];
    return (sums[to]! - sums[from]!) / (to - from);
  });
}
