import { memoizeWeak } from '../../../../shared/general/memoizeWeak.ts';
import type { WaveformSummary } from '../../../../shared/records/media.ts';

/** One peak, from 0 to 1, for each bucket of samples. */
export interface WaveformView extends Omit<WaveformSummary, 'amplitudes'> {
  amplitudes: Float32Array;
}

const MIN_DISPLAY_DB = -40;
const WAVEFORM_BAR_EXPONENT = 1.5;
const BLOCK = 32;

export const viewOf = (summary: WaveformSummary): WaveformView => ({
  ...summary,
  amplitudes: new Float32Array(summary.amplitudes),
});

/** A bar's height follows loudness as it is heard: on a linear scale speech would hardly show. */
function getBarFractionFromOutputAmplitude(amplitude: number): number {
  const db = amplitude > 0 ? 20 * Math.log10(amplitude) : MIN_DISPLAY_DB;
  return db <= MIN_DISPLAY_DB ? 0 : Math.min(1, (1 - db / MIN_DISPLAY_DB) ** WAVEFORM_BAR_EXPONENT);
}

/** The peak of each block of buckets: with hours in view, reading every bucket would take much of a frame. */
const blockPeaks = memoizeWeak((amplitudes: Float32Array) => {
  const peaks = new Float32Array(Math.ceil(amplitudes.length / BLOCK));
  for (let i = 0; i < amplitudes.length; i++) {
    const block = Math.floor(i / BLOCK);
    if (amplitudes[i]! > peaks[block]!) peaks[block] = amplitudes[i]!;
  }
  return peaks;
});

export function peakOverSamples({ amplitudes, bucketSize }: WaveformView, from: number, to: number): number {
  if (to <= from) return 0;
  const first = Math.max(0, Math.floor(from / bucketSize));
  const end = Math.min(amplitudes.length, Math.max(first + 1, Math.ceil(to / bucketSize)));
  const blocks = blockPeaks(amplitudes);
  let peak = 0;
  for (let i = first; i < end; ) {
    const isWholeBlock = i % BLOCK === 0 && i + BLOCK <= end;
    const value = isWholeBlock ? blocks[i / BLOCK]! : amplitudes[i]!;
    if (value > peak) peak = value;
    i += isWholeBlock ? BLOCK : 1;
  }
  return peak;
}

/** The heights, from 0 to 1, of evenly spaced bars over a stretch of the source. */
export function waveformBars(wave: WaveformView, fromSec: number, toSec: number, count: number): number[] {
  const bars = Array<number>(Math.max(0, Math.floor(count))).fill(0);
  const stepSec = (toSec - fromSec) / bars.length;
  if (!(stepSec > 0)) return bars;
  for (let i = 0; i < bars.length; i++) {
    const startSec = fromSec + i * stepSec;
    const from = Math.max(0, Math.floor(startSec * wave.sampleRate));
    const to = Math.min(wave.totalSamples, Math.ceil((startSec + stepSec) * wave.sampleRate));
    bars[i] = getBarFractionFromOutputAmplitude(peakOverSamples(wave, from, to));
  }
  return bars;
}
