/** Samples of the recogniser's sound: mono, 16 bits, little-endian. */
export const SAMPLE_RATE = 16_000;
const BYTES_A_SECOND = SAMPLE_RATE * 2;

/** A piece of the sound that begins and ends in a pause. */
export interface Stretch {
  /** From the start of the sound. */
  startSec: number;
  endSec: number;
  samples: Buffer;
}

const FRAME_SEC = 0.02;
const FRAME_BYTES = BYTES_A_SECOND * FRAME_SEC;
/** A breath between two words: about as long as the shortest pause in which a cut hurts no word. */
const PAUSE_FRAMES = 12;
/** Loudest frame, as a fraction of full scale, of a stretch in which nobody speaks. */
const SILENT_LEVEL = 0.0005;

const frameLevels = (samples: Buffer): Float64Array => {
  const levels = new Float64Array(Math.floor(samples.length / FRAME_BYTES));
  for (let frame = 0; frame < levels.length; frame += 1) {
    let sum = 0;
    const start = frame * FRAME_BYTES;
    for (let at = start; at < start + FRAME_BYTES; at += 2) sum += samples.readInt16LE(at) ** 2;
    levels[frame] = Math.sqrt(sum / (FRAME_BYTES / 2)) / 32768;
  }
  return levels;
};

/** The middle of the quietest pause that begins at or after the given frame. */
const quietestFrame = (levels: Float64Array, from: number): number => {
  let best = levels.length;
  let least = Number.POSITIVE_INFINITY;
  for (let start = from; start + PAUSE_FRAMES <= levels.length; start += 1) {
    let sum = 0;
    for (let frame = start; frame < start + PAUSE_FRAMES; frame += 1) sum += levels[frame] ?? 0;
    if (sum < least) [least, best] = [sum, start + PAUSE_FRAMES / 2];
  }
  return best;
};

/** Cuts a stream of sound at its quietest moments into stretches of `minSec` to `maxSec`; silent ones are left out. */
export function createSplitter({ minSec, maxSec }: { minSec: number; maxSec: number }): {
  take(chunk: Buffer): Stretch[];
  end(): Stretch[];
} {
  let waiting: Buffer[] = [];
  let bytes = 0;
  let startByte = 0;
  const cut = (samples: Buffer, length: number, levels: Float64Array): Stretch[] => {
    const startSec = startByte / BYTES_A_SECOND;
    startByte += length;
    const speaks = levels.subarray(0, Math.ceil(length / FRAME_BYTES)).some((level) => level > SILENT_LEVEL);
    const endSec = startSec + length / BYTES_A_SECOND;
    return speaks ? [{ startSec, endSec, samples: samples.subarray(0, length) }] : [];
  };
  return {
    take(chunk) {
      waiting.push(chunk);
      bytes += chunk.length;
      const stretches: Stretch[] = [];
      while (bytes >= maxSec * BYTES_A_SECOND) {
        const samples = Buffer.concat(waiting);
        const levels = frameLevels(samples.subarray(0, maxSec * BYTES_A_SECOND));
        const length = quietestFrame(levels, Math.floor(minSec / FRAME_SEC)) * FRAME_BYTES;
        stretches.push(...cut(samples, length, levels));
        waiting = [samples.subarray(length)];
        bytes -= length;
      }
      return stretches;
    },
    end() {
      const samples = Buffer.concat(waiting);
      waiting = [];
      bytes = 0;
      return samples.length > 0 ? cut(samples, samples.length, frameLevels(samples)) : [];
    },
  };
}
