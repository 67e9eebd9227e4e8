import { fft } from '../../sound/fft.ts';

export const powerOfTwoFrom = (count: number): number => 2 ** Math.ceil(Math.log2(Math.max(2, count)));

/** Frequencies as fractions of the sample rate. */
interface Band {
  low: number;
  high: number;
}

/**
 * How well `b` matches `a` when it is read so many samples later; negative lags wrap round to the end. With a band, only
 * its frequencies count, and all of them alike (GCC-PHAT): the peak is then sharp in spite of echo and unlike microphones.
 */
export function correlate(
  a: ArrayLike<number>,
  b: ArrayLike<number>,
  size: number,
  band?: Band,
): Float64Array {
  // Both are real, so one transform serves the two.
  const [re, im] = [new Float64Array(size), new Float64Array(size)];
  re.set(a);
  im.set(b);
  fft(re, im);
  for (let k = 0; k <= size / 2; k++) {
    const mirror = (size - k) % size;
    const aRe = re[k]! + re[mirror]!;
    const aIm = im[k]! - im[mirror]!;
    const bRe = im[k]! + im[mirror]!;
    const bIm = re[mirror]! - re[k]!;
    const crossRe = aRe * bRe + aIm * bIm;
    const crossIm = aRe * bIm - aIm * bRe;
    let weight = 1;
    if (band) {
      const inBand = k >= band.low * size && k <= band.high * size;
      weight = inBand ? 1 / (Math.sqrt(crossRe * crossRe + crossIm * crossIm) + 1e-9) : 0;
    }
    // Conjugated, so that the forward transform below inverts it.
    re[k] = crossRe * weight;
    re[mirror] = crossRe * weight;
    im[k] = -crossIm * weight;
    im[mirror] = crossIm * weight;
  }
  fft(re, im);
  return re;
}
