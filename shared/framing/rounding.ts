// 0.5005 × 1000 is 500.49999999999994 and 0.58 × 100 is 57.99999999999999: both would be rounded the wrong way.
const FLOAT_NOISE = 1e-6;

/** Nearest whole number, halves upward, and never -0. */
export const roundHalfUp = (value: number): number => Math.floor(value + 0.5 + FLOAT_NOISE);

/** Fractions of a frame keep four decimals. */
export const roundFraction = (value: number): number => roundHalfUp(value * 10_000) / 10_000;

/** The largest even number of pixels that fits, at least 2: the encoder refuses odd ones. */
export const evenWithin = (pixels: number): number => Math.max(2, Math.floor((pixels + FLOAT_NOISE) / 2) * 2);

/** The nearest even number of pixels, at least 2. */
export const even = (pixels: number): number => Math.max(2, roundHalfUp(pixels / 2) * 2);
