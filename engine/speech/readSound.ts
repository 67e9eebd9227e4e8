import { seekArgs } from '../../shared/media/seekArgs.ts';
import type { Span } from '../../shared/records/time.ts';
import { type Ffmpeg, fileUrl } from '../ffmpeg/ffmpeg.ts';

export const SAMPLE_RATE = 16_000;

export interface Sound {
  /** A file with sound. */
  path: string;
  /** The index of the stream in the file, as the probe tells it. */
  stream: number;
  /** The part to listen to, in seconds of the file. */
  span: Span;
}

/** Reads a sound piece by piece: one channel, `SAMPLE_RATE` samples a second, from -1 to 1. */
export function readSound(
  { path, stream, span }: Sound,
  ffmpeg: Ffmpeg,
  signal: AbortSignal,
  onSamples: (samples: Float32Array) => void | Promise<void>,
): Promise<void> {
  const part = [...seekArgs(span.start), '-t', String(span.end - span.start)];
  // Sound that begins late or has gaps would else move forward.
  const even = `aresample=${SAMPLE_RATE}:async=1:first_pts=0`;
  // Without a flush for each packet, the pipe brings a few large pieces instead of fifty a second.
  const form = ['-af', even, '-ac', '1', '-f', 'f32le', '-flush_packets', '0', 'pipe:1'];
  let rest: Buffer = Buffer.alloc(0);
  const onData = (chunk: Buffer) => {
    const bytes = Buffer.concat([rest, chunk]);
    const samples = new Float32Array(bytes.length >> 2);
    rest = bytes.subarray(bytes.copy(new Uint8Array(samples.buffer)));
    return onSamples(samples);
  };
  return ffmpeg.run([...part, '-i', fileUrl(path), '-map', `0:${stream}`, ...form], { signal, onData });
}
