import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { TYPING_SFX_FILE } from '../../../shared/caption/typewriter.ts';
import { clamp } from '../../../shared/general/clamp.ts';

const SLOT_SAMPLES = 2400;
const VARIANTS = 8;
const VARIANT_STEP = 3;
/** The same volume, relative to the voice, as in the editor's preview. */
const GAIN = 2;
const FRAME_BYTES = 4;

/** The samples of a WAV file: 16-bit mono at 48 kHz. */
function wavSamples(file: Buffer): Int16Array {
  let at = 12;
  while (at + 8 <= file.length) {
    const size = file.readUInt32LE(at + 4);
    if (file.toString('latin1', at, at + 4) === 'data') {
      const bytes = file.subarray(at + 8, at + 8 + size);
      return Int16Array.from({ length: bytes.length >> 1 }, (_, i) => bytes.readInt16LE(i * 2));
    }
    at += 8 + size + (size & 1);
  }
  return new Int16Array(0);
}

export const readTaps = async (engineHome: string): Promise<Int16Array> =>
  wavSamples(await readFile(join(engineHome, 'sfx', TYPING_SFX_FILE)));

/** Lays a tap over the sound at each click's sample; taps take turns, so that typing doesn't sound like a machine. */
export function createClickMixer(
  taps: Int16Array,
  clicks: readonly number[],
): (chunk: Buffer, at: number) => void {
  return (chunk, at) => {
    const end = at + chunk.length / FRAME_BYTES;
    for (const [k, click] of clicks.entries()) {
      const slot = ((k * VARIANT_STEP) % VARIANTS) * SLOT_SAMPLES;
      for (let i = Math.max(at, click); i < Math.min(end, click + SLOT_SAMPLES); i++) {
        const tap = (taps[slot + i - click] ?? 0) * GAIN;
        for (const side of [0, 2]) {
          const byte = (i - at) * FRAME_BYTES + side;
          chunk.writeInt16LE(clamp(chunk.readInt16LE(byte) + tap, -32768, 32767), byte);
        }
      }
    }
  };
}
