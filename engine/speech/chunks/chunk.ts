import type { Span } from '../../../shared/records/time.ts';
import { SAMPLE_RATE } from '../readSound.ts';

/** The speech detector judges so many samples at a time. */
export const WINDOW = 512;
export const WINDOW_SEC = WINDOW / SAMPLE_RATE;

/** From this probability on, a window holds speech. */
export const SPEECH = 0.5;

export const toWindows = (sec: number): number => Math.round(sec / WINDOW_SEC);

export interface SoundWindow {
  samples: Float32Array;
  /** The mean of the squared samples. */
  power: number;
  /** How likely somebody speaks in it, 0 to 1. */
  speech: number;
}

/** A piece of sound that is recognised in one go. */
export interface Chunk {
  /** In seconds of the file. */
  startSec: number;
  windows: readonly SoundWindow[];
}

export const endOf = ({ startSec, windows }: Chunk): number => startSec + windows.length * WINDOW_SEC;

export const sliceChunk = ({ startSec, windows }: Chunk, from: number, to?: number): Chunk => ({
  startSec: startSec + from * WINDOW_SEC,
  windows: windows.slice(from, to),
});

/** What a chunk holds of a span of the file. */
export const chunkWithin = (chunk: Chunk, { start, end }: Span): Chunk =>
  sliceChunk(
    chunk,
    Math.max(0, toWindows(start - chunk.startSec)),
    Math.max(0, toWindows(end - chunk.startSec)),
  );

export const speechSec = ({ windows }: Chunk): number =>
  windows.filter(({ speech }) => speech >= SPEECH).length * WINDOW_SEC;

export const meanPower = (windows: readonly SoundWindow[]): number =>
  windows.reduce((sum, { power }) => sum + power, 0) / Math.max(1, windows.length);

/** The root mean square at which the models hear best. */
const USUAL_LEVEL = 0.06;
/** One bit of 16. */
const NOISE = 1 / 32768;

/** At the usual loudness, and with a trace of noise: on digital silence the recogniser and the aligner both fail. */
export function samplesOf({ windows }: Chunk): Float32Array {
  const gain = USUAL_LEVEL / Math.sqrt(meanPower(windows) + NOISE ** 2);
  const all = new Float32Array(windows.length * WINDOW);
  for (const [index, { samples }] of windows.entries()) all.set(samples, index * WINDOW);
  // The same noise each time, so that the same sound gives the same words.
  let random = 1;
  for (let at = 0; at < all.length; at++) {
    random = (Math.imul(random, 1664525) + 1013904223) | 0;
    all[at] = all[at]! * gain + (random / 2 ** 30) * NOISE;
  }
  return all;
}

/** The window from `from` to before `to` at which a cut hurts least: the quietest moment of the longest pause. */
export function bestCut(windows: readonly SoundWindow[], from: number, to: number): number {
  const around = (at: number, reach: number) => windows.slice(Math.max(0, at - reach), at + reach);
  let best = { at: from, cost: Number.POSITIVE_INFINITY };
  for (let at = from; at < to; at++) {
    const near = around(at, 10);
    const speech = near.reduce((sum, window) => sum + window.speech, 0) / near.length;
    const cost = speech + 0.2 * Math.log10(meanPower(around(at, 2)) + 1e-9);
    if (cost < best.cost) best = { at, cost };
  }
  return best.at;
}
