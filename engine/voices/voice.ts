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

export const together = (a: Voice, b: Voice): Voice => ({
  count: a.count + b.count,
  sums: a.sums.map((sum, i) => sum + b.sums[i]!),
  products: a.products.map((sum, i) => sum + b.products[i]!),
});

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

/** How well moments fit a voice, on average: the log likelihood without what is the same for every voice. */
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
  return ({ count, sums, products }) => {
    let distance = 0;
    for (let axis = 0; axis < SIZE; axis++) {
      for (let row = 0; row <= axis; row++) {
        for (let column = 0; column <= axis; column++) {
          const cell = row >= column ? (row * (row + 1)) / 2 + column : (column * (column + 1)) / 2 + row;
          const product =
            products[cell]! / count -
            (sums[row]! / count) * mean[column]! -
            (sums[column]! / count) * mean[row]! +
            mean[row]! * mean[column]!;
          distance += inverse[axis * SIZE + row]! * inverse[axis * SIZE + column]! * product;
        }
      }
    }
    return -0.5 * (logSize + distance);
  };
}
