import { COEFFICIENTS, type VoicePrints } from './voicePrints.ts';

const SIZE = COEFFICIENTS;

/** What some moments of speech sound like together: their number, sums and products, so that two can be added up. */
export interface Voice {
  count: number;
  sums: Float64Array;
  /** Lower triangle of the products, row by row. */
  products: Float64Array;
}

export const noVoice = (): Voice => ({
  count: 0,
  sums: new Float64Array(SIZE),
  products: new Float64Array((SIZE * (SIZE + 1)) / 2),
});

export function addStep(voice: Voice, { values }: VoicePrints, step: number): void {
  const at = step * SIZE;
  voice.count += 1;
  for (let row = 0, cell = 0; row < SIZE; row++) {
    const value = values[at + row]!;
    voice.sums[row]! += value;
    for (let column = 0; column <= row; column++, cell++)
      voice.products[cell]! += value * values[at + column]!;
  }
}

export function together(voices: readonly Voice[]): Voice {
  const all = noVoice();
  for (const { count, sums, products } of voices) {
    all.count += count;
    for (let i = 0; i < sums.length; i++) all.sums[i]! += sums[i]!;
    for (let i = 0; i < products.length; i++) all.products[i]! += products[i]!;
  }
  return all;
}

/** Cholesky factor of the covariance, and the logarithm of its determinant. */
function spread({ count, sums, products }: Voice): { factor: Float64Array; logSize: number } {
  const factor = new Float64Array(SIZE * SIZE);
  let logSize = 0;
  for (let row = 0, cell = 0; row < SIZE; row++) {
    for (let column = 0; column <= row; column++, cell++) {
      let value = products[cell]! / count - (sums[row]! / count) * (sums[column]! / count);
      for (let k = 0; k < column; k++) value -= factor[row * SIZE + k]! * factor[column * SIZE + k]!;
      if (row === column) {
        // Digital silence has no spread at all.
        const deviation = Math.sqrt(Math.max(value, 1e-4));
        factor[row * SIZE + row] = deviation;
        logSize += 2 * Math.log(deviation);
      } else factor[row * SIZE + column] = value / factor[column * SIZE + column]!;
    }
  }
  return { factor, logSize };
}

export const logSpread = (voice: Voice): number => spread(voice).logSize;

/** How well moments fit a voice: their log likelihood without what is the same for every voice. */
export function createMatch(voice: Voice): (moments: Voice) => number {
  const { factor, logSize } = spread(voice);
  const mean = voice.sums.map((sum) => sum / voice.count);
  // The inverse factor: its rows make the covariance's coordinates independent.
  const inverse = new Float64Array(SIZE * SIZE);
  for (let column = 0; column < SIZE; column++) {
    for (let row = column; row < SIZE; row++) {
      let value = row === column ? 1 : 0;
      for (let k = column; k < row; k++) value -= factor[row * SIZE + k]! * inverse[k * SIZE + column]!;
      inverse[row * SIZE + column] = value / factor[row * SIZE + row]!;
    }
  }
  // The distance from the mean, multiplied out, so that it can be taken from sums and products.
  const ofProducts = new Float64Array(voice.products.length);
  const ofSums = new Float64Array(SIZE);
  let ofCount = logSize;
  for (let row = 0, cell = 0; row < SIZE; row++) {
    for (let column = 0; column <= row; column++, cell++) {
      let weight = 0;
      for (let axis = row; axis < SIZE; axis++)
        weight += inverse[axis * SIZE + row]! * inverse[axis * SIZE + column]!;
      if (row !== column) weight *= 2;
      ofProducts[cell] = weight;
      ofSums[row]! -= weight * mean[column]!;
      ofSums[column]! -= weight * mean[row]!;
      ofCount += weight * mean[row]! * mean[column]!;
    }
  }
  return ({ count, sums, products }) => {
    let distance = count * ofCount;
    for (let i = 0; i < SIZE; i++) distance += ofSums[i]! * sums[i]!;
    for (let i = 0; i < products.length; i++) distance += ofProducts[i]! * products[i]!;
    return -0.5 * distance;
  };
}

/** The voice with a little of another: a few seconds alone would fit only the very sounds that they hold. */
export function leaningOn(voice: Voice, other: Voice, steps: number): Voice {
  const share = steps / other.count;
  const scaled = (values: Float64Array) => values.map((value) => value * share);
  return together([voice, { count: steps, sums: scaled(other.sums), products: scaled(other.products) }]);
}

/** How much better two voices explain their moments apart than as one: a log likelihood. */
export function gainApart(a: Voice, b: Voice, spreadOf: (voice: Voice) => number = logSpread): number {
  const both = together([a, b]);
  return (both.count * logSpread(both) - a.count * spreadOf(a) - b.count * spreadOf(b)) / 2;
}

/** What two samples of one voice gain by chance, and by the words that they happen to hold: 3 for each of its numbers. */
const CHANCE_GAIN = 3 * (SIZE + (SIZE * (SIZE + 1)) / 2);

/** How unlike two voices are, however much there is of each. */
export const difference = (a: Voice, b: Voice): number =>
  (gainApart(a, b) - CHANCE_GAIN) * (1 / a.count + 1 / b.count);
