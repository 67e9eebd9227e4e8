import type { Span } from '../../shared/records/time.ts';
import { fft } from '../sound/fft.ts';
import { SAMPLE_RATE } from '../speech/readSound.ts';

/** How many numbers tell the colour of a voice in one moment: mel-frequency cepstral coefficients without loudness. */
export const COEFFICIENTS = 19;
export const STEPS_A_SECOND = 50;

const STEP = SAMPLE_RATE / STEPS_A_SECOND;
const FRAME = 512;
const BANDS = 36;
const LOWEST_HZ = 60;
const HIGHEST_HZ = 6_800;
const SILENT = -120;

/** The colour of the sound in each step. */
export interface VoicePrints {
  /** `COEFFICIENTS` numbers for each step. */
  values: Float32Array;
  /** Each step's loudness in decibels. */
  levels: Float32Array;
}

const mel = (hz: number): number => 1127 * Math.log(1 + hz / 700);

/** Triangles that overlap by half, evenly spaced as ears hear: first bin and weights of each. */
function melBands(): { from: number; weights: Float64Array }[] {
  const [low, high] = [mel(LOWEST_HZ), mel(HIGHEST_HZ)];
  const binAt = (index: number): number => {
    const hz = 700 * (Math.exp((low + ((high - low) * index) / (BANDS + 1)) / 1127) - 1);
    return (hz * FRAME) / SAMPLE_RATE;
  };
  return Array.from({ length: BANDS }, (_, band) => {
    const [start, peak, end] = [binAt(band), binAt(band + 1), binAt(band + 2)];
    const from = Math.ceil(start);
    const weights = Float64Array.from({ length: Math.floor(end) - from + 1 }, (_, index) => {
      const bin = from + index;
      return bin < peak ? (bin - start) / (peak - start) : (end - bin) / (end - peak);
    });
    return { from, weights };
  });
}

const WINDOW = Float64Array.from(
  { length: FRAME },
  (_, i) => 0.54 - 0.46 * Math.cos((2 * Math.PI * i) / (FRAME - 1)),
);
const MEL = melBands();
const COSINES = Array.from({ length: COEFFICIENTS }, (_, c) =>
  Float64Array.from({ length: BANDS }, (_, band) => Math.cos((Math.PI * (c + 1) * (band + 0.5)) / BANDS)),
);

/** Takes a sound piece by piece; `onStep` gets the coefficients and the loudness of each step. */
function createPrinter(
  onStep: (values: Float64Array, level: number) => void,
): (samples: Float32Array) => void {
  const recent = new Float64Array(FRAME);
  const real = new Float64Array(FRAME);
  const imaginary = new Float64Array(FRAME);
  const bands = new Float64Array(BANDS);
  const values = new Float64Array(COEFFICIENTS);
  let count = 0;
  let before = 0;

  const print = (): void => {
    let power = 0;
    for (let i = 0; i < FRAME; i++) {
      const sample = recent[(count + i) % FRAME]!;
      power += sample * sample;
      real[i] = sample * WINDOW[i]!;
    }
    imaginary.fill(0);
    fft(real, imaginary);
    for (const [band, { from, weights }] of MEL.entries()) {
      let sum = 1e-10;
      for (let i = 0; i < weights.length; i++)
        sum += weights[i]! * (real[from + i]! ** 2 + imaginary[from + i]! ** 2);
      bands[band] = Math.log(sum);
    }
    for (const [c, cosines] of COSINES.entries()) {
      let sum = 0;
      for (let band = 0; band < BANDS; band++) sum += bands[band]! * cosines[band]!;
      values[c] = sum;
    }
    onStep(values, 10 * Math.log10(power / FRAME + 1e-12));
  };

  return (samples) => {
    for (let at = 0; at < samples.length; at++) {
      // High tones are weak in speech, and tell voices apart all the same.
      recent[count % FRAME] = samples[at]! - 0.97 * before;
      before = samples[at]!;
      count += 1;
      if (count >= FRAME && (count - FRAME) % STEP === 0) print();
    }
  };
}

/** Prints that fill as the samples of a sound are given to `take`. */
export function createVoicePrints({ start, end }: Span): VoicePrints & { take(samples: Float32Array): void } {
  const steps = Math.ceil((end - start) * STEPS_A_SECOND);
  const values = new Float32Array(steps * COEFFICIENTS);
  const levels = new Float32Array(steps).fill(SILENT);
  let step = 0;
  const take = createPrinter((coefficients, level) => {
    if (step >= steps) return;
    values.set(coefficients, step * COEFFICIENTS);
    levels[step] = level;
    step += 1;
  });
  return { values, levels, take };
}
