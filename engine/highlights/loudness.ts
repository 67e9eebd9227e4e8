import type { Span } from '../../shared/records/time.ts';

/** How loud a recording is, moment by moment. */
export interface Loudness {
  /** Mean level of a span of the file in decibels; -100 for silence and outside of what was measured. */
  over(span: Span): number;
}

const SILENT = -100;

/** From levels in decibels, so many a second, of which the first is that of `startSec`. */
export function loudnessOf(levels: Float32Array, stepsASecond: number, startSec: number): Loudness {
  return {
    over({ start, end }) {
      const from = Math.max(0, Math.floor((start - startSec) * stepsASecond));
      const steps = levels.subarray(from, Math.max(from + 1, Math.ceil((end - startSec) * stepsASecond)));
      const mean = steps.reduce((sum, level) => sum + Math.exp(level * (Math.LN10 / 10)), 0) / steps.length;
      return mean > 0 ? Math.max(SILENT, 10 * Math.log10(mean)) : SILENT;
    },
  };
}
