import { closeSync, openSync, readSync } from 'node:fs';
import { open } from 'node:fs/promises';
import type { ProbedSource } from '../../compose/plan/probeSource.ts';
import { type Ffmpeg, fileUrl } from '../../ffmpeg/ffmpeg.ts';
import { DB_PER_UNIT, ENVELOPE_RATE, type Envelope } from './envelope.ts';

export const SYNC_RATE = 8000;
const STEP = SYNC_RATE / ENVELOPE_RATE;
/** Takes hum and rumble out of the levels, which would else hide a distant voice. */
const PRE_EMPHASIS = 0.9;

/** A file's sound as far as syncing needs it. */
export interface HeardFile {
  envelope: Envelope;
  /** So many samples from this one on, at `SYNC_RATE`; silence outside the file. */
  read(from: number, count: number): Int16Array;
}

/** Takes 16-bit sound in chunks of any length. */
function createLevelMeter() {
  const pieces: Uint8Array[] = [];
  let carried: Buffer = Buffer.alloc(0);
  let before = 0;
  return {
    take(chunk: Buffer): void {
      const bytes = Buffer.concat([carried, chunk]);
      const levels = new Uint8Array(Math.floor(bytes.length / 2 / STEP));
      const samples = new Int16Array(bytes.buffer, bytes.byteOffset, levels.length * STEP);
      for (let step = 0; step < levels.length; step++) {
        let energy = 0;
        for (let i = step * STEP; i < (step + 1) * STEP; i++) {
          const value = samples[i]! - PRE_EMPHASIS * before;
          energy += value * value;
          before = samples[i]!;
        }
        levels[step] = Math.round((10 * Math.log10(1 + energy / STEP)) / DB_PER_UNIT);
      }
      pieces.push(levels);
      carried = bytes.subarray(levels.length * STEP * 2);
    },
    envelope: (): Envelope => Buffer.concat(pieces),
  };
}

function readSamples(path: string, from: number, count: number): Int16Array {
  const samples = new Int16Array(count);
  const skipped = Math.min(count, Math.max(0, -from));
  const file = openSync(path, 'r');
  try {
    readSync(file, samples.subarray(skipped), 0, (count - skipped) * 2, Math.max(0, from) * 2);
  } finally {
    closeSync(file);
  }
  return samples;
}

/** Decodes a file's sound once. The samples wait in `samplesPath`: hours of several cameras don't belong in memory. */
export async function listen(
  { path, media }: ProbedSource,
  samplesPath: string,
  { ffmpeg, signal, onSec }: { ffmpeg: Ffmpeg; signal: AbortSignal; onSec: (heardSec: number) => void },
): Promise<HeardFile> {
  const meter = createLevelMeter();
  const samples = await open(samplesPath, 'w');
  try {
    if (media.audio) {
      const even = `aresample=${SYNC_RATE}:async=1:first_pts=0`;
      const form = ['-af', even, '-ac', '1', '-flush_packets', '0', '-f', 's16le', 'pipe:1'];
      await ffmpeg.run(['-vn', '-i', fileUrl(path), '-map', `0:${media.audio.index}`, ...form], {
        signal,
        onData(chunk) {
          meter.take(chunk);
          onSec(chunk.length / 2 / SYNC_RATE);
          return samples.appendFile(chunk);
        },
      });
    }
  } finally {
    await samples.close();
  }
  return { envelope: meter.envelope(), read: (from, count) => readSamples(samplesPath, from, count) };
}
