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

/** Sound is measured and written in blocks of a minute: the pipe's small chunks would cost more than their decoding. */
const BLOCK_SAMPLES = 60 * SYNC_RATE;

/** The level of each whole step. `before` is the sample that came before these. */
function levelsOf(samples: Int16Array, before: number): Uint8Array {
  const levels = new Uint8Array(Math.floor(samples.length / STEP));
  let last = before;
  for (let step = 0, at = 0; step < levels.length; step++) {
    let energy = 0;
    for (const end = at + STEP; at < end; at++) {
      const sample = samples[at]!;
      const value = sample - PRE_EMPHASIS * last;
      energy += value * value;
      last = sample;
    }
    levels[step] = Math.round((10 * Math.log10(1 + energy / STEP)) / DB_PER_UNIT);
  }
  return levels;
}

/** Gathers 16-bit sound, from chunks of any length, into blocks. A block is used again once `onBlock` has ended. */
function createBlocks(onBlock: (samples: Int16Array) => Promise<void>) {
  const block = new Int16Array(BLOCK_SAMPLES);
  const bytes = Buffer.from(block.buffer);
  let filled = 0;
  async function flush(): Promise<void> {
    await onBlock(block.subarray(0, filled >> 1));
    filled = 0;
  }
  return {
    flush,
    async take(chunk: Buffer): Promise<void> {
      for (let at = 0; at < chunk.length; ) {
        const copied = chunk.copy(bytes, filled, at);
        at += copied;
        filled += copied;
        if (filled === bytes.length) await flush();
      }
    },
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
  const file = await open(samplesPath, 'w');
  const levels: Uint8Array[] = [];
  let before = 0;
  const blocks = createBlocks((samples) => {
    levels.push(levelsOf(samples, before));
    before = samples.at(-1) ?? 0;
    onSec(samples.length / SYNC_RATE);
    return file.appendFile(new Uint8Array(samples.buffer, 0, samples.byteLength));
  });
  try {
    if (media.audio) {
      const even = `aresample=${SYNC_RATE}:async=1:first_pts=0`;
      const form = ['-af', even, '-ac', '1', '-flush_packets', '0', '-f', 's16le', 'pipe:1'];
      await ffmpeg.run(['-vn', '-i', fileUrl(path), '-map', `0:${media.audio.index}`, ...form], {
        signal,
        onData: blocks.take,
      });
      await blocks.flush();
    }
  } finally {
    await file.close();
  }
  return { envelope: Buffer.concat(levels), read: (from, count) => readSamples(samplesPath, from, count) };
}
