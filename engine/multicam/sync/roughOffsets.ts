import { correlate, powerOfTwoFrom } from './correlate.ts';
import { ENVELOPE_RATE, type Envelope } from './envelope.ts';

/** Less shared sound than this proves nothing. */
const LEAST_OVERLAP_SEC = 4;
/** Longer recordings are compared more coarsely, so that time and memory stay the same. */
const MOST_STEPS = 2 ** 18;
/** Between two long recordings a finer comparison only takes more time; a short, noisy one needs every step. */
const LONG = { sec: 120, every: 3 };
/** Loudness is taken against its surroundings, which evens out gains and gain control. */
const SURROUNDINGS_SEC = 0.5;
/** A door or a dropout must not outweigh the talk. */
const LARGEST_SWING = 30;
const CANDIDATES = 3;

/** The rise and fall of the loudness, averaged over `every` steps. */
function rhythm(envelope: Envelope, every: number): Float32Array {
  const steps = new Float32Array(Math.floor(envelope.length / every));
  for (let i = 0; i < steps.length * every; i++) steps[Math.floor(i / every)]! += envelope[i]! / every;
  const reach = Math.max(2, Math.round((SURROUNDINGS_SEC * ENVELOPE_RATE) / every / 2));
  return steps.map((level, at) => {
    const [from, to] = [Math.max(0, at - reach), Math.min(steps.length, at + reach + 1)];
    let sum = 0;
    for (let i = from; i < to; i++) sum += steps[i]!;
    return Math.max(-LARGEST_SWING, Math.min(LARGEST_SWING, level - sum / (to - from)));
  });
}

/** The likeliest values of (seconds of b − seconds of a), to about a tenth of a second, the best first. */
export function roughOffsets(a: Envelope, b: Envelope): number[] {
  const areLong = Math.min(a.length, b.length) >= LONG.sec * ENVELOPE_RATE;
  const every = Math.max(areLong ? LONG.every : 1, Math.ceil((a.length + b.length + 1) / MOST_STEPS));
  const rate = ENVELOPE_RATE / every;
  const [ofA, ofB] = [rhythm(a, every), rhythm(b, every)];
  const size = powerOfTwoFrom(ofA.length + ofB.length);
  const sums = correlate(ofA, ofB, size);
  const lags: number[] = [];
  while (lags.length < CANDIDATES) {
    let [best, bestLag] = [0, 0];
    for (let lag = -ofA.length; lag < ofB.length; lag++) {
      const overlap = Math.min(ofA.length, ofB.length - lag) - Math.max(0, -lag);
      if (overlap < LEAST_OVERLAP_SEC * rate) continue;
      // Chance grows with the root of the overlap: a short true one must not lose to a long false one.
      const score = sums[(lag + size) % size]! / Math.sqrt(overlap);
      if (score > best && lags.every((taken) => Math.abs(taken - lag) > rate / 2))
        [best, bestLag] = [score, lag];
    }
    if (best === 0) break;
    lags.push(bestLag);
  }
  return lags.map((lag) => lag / rate);
}
