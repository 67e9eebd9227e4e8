import { seekArgs } from '../../shared/media/seekArgs.ts';
import type { Span } from '../../shared/records/time.ts';
import { type Ffmpeg, fileUrl } from '../ffmpeg/ffmpeg.ts';

/** How loud a recording is, moment by moment. */
export interface Loudness {
  /** Mean level of a span of the file in decibels; -100 for silence and outside of what was measured. */
  over(span: Span): number;
}

export const SILENT = -100;

const RATE = 8000;
const STEP_SEC = 0.1;
const STEP_BYTES = RATE * 2 * STEP_SEC;

export function loudnessOf(powers: readonly number[], startSec: number): Loudness {
  return {
    over({ start, end }) {
      const from = Math.max(0, Math.floor((start - startSec) / STEP_SEC));
      const to = Math.max(from + 1, Math.ceil((end - startSec) / STEP_SEC));
      const steps = powers.slice(from, to);
      const mean = steps.reduce((sum, power) => sum + power, 0) / steps.length;
      return mean > 0 ? Math.max(SILENT, 10 * Math.log10(mean)) : SILENT;
    },
  };
}

/** Reads one stream's loudness within a span of the file. */
export async function measureLoudness(
  ffmpeg: Ffmpeg,
  { path, stream, span }: { path: string; stream: number; span: Span },
): Promise<Loudness> {
  const powers: number[] = [];
  let sum = 0;
  let bytes = 0;
  let odd: Buffer = Buffer.alloc(0);
  const part = [...seekArgs(span.start), '-t', String(span.end - span.start), '-i', fileUrl(path)];
  const even = `aresample=${RATE}:async=1:first_pts=0`;
  await ffmpeg.run([...part, '-map', `0:${stream}`, '-af', even, '-ac', '1', '-f', 's16le', 'pipe:1'], {
    onData: (chunk) => {
      const samples = odd.length > 0 ? Buffer.concat([odd, chunk]) : chunk;
      const whole = samples.length - (samples.length % 2);
      for (let at = 0; at < whole; at += 2) {
        sum += (samples.readInt16LE(at) / 32768) ** 2;
        bytes += 2;
        if (bytes < STEP_BYTES) continue;
        powers.push(sum / (STEP_BYTES / 2));
        sum = 0;
        bytes = 0;
      }
      odd = samples.subarray(whole);
    },
  });
  return loudnessOf(powers, span.start);
}
