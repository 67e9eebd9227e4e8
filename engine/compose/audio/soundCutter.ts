/** Sound is cut as 16-bit stereo. */
const FRAME_BYTES = 4;
/** A short fade at each cut; without it the cut clicks. */
const FADE_SAMPLES = 240;

/** Samples of a decoded stretch that play, counted from where decoding began. */
export interface SoundSpan {
  from: number;
  count: number;
}

/** Softens the ends of a span; `at` is the first sample's place in it. */
function soften(samples: Buffer, at: number, count: number): void {
  const edge = Math.min(FADE_SAMPLES, count / 2);
  for (let i = 0; i < samples.length / FRAME_BYTES; i++) {
    const room = Math.min(at + i + 1, count - at - i);
    if (room >= edge) {
      // Skips the middle, which needs no fade.
      i = Math.max(i, count - Math.ceil(edge) - at - 1);
      continue;
    }
    for (const side of [0, 2]) {
      const byte = i * FRAME_BYTES + side;
      samples.writeInt16LE(Math.round((samples.readInt16LE(byte) * room) / edge), byte);
    }
  }
}

/** Lets the spans, in order, through a stream of decoded sound that comes in chunks of any size. */
export function createSoundCutter(spans: readonly SoundSpan[]): {
  take(chunk: Buffer): Buffer[];
  /** Silence for the samples that are missing because the source ended early. */
  end(): Buffer[];
} {
  let carried: Buffer = Buffer.alloc(0);
  let at = 0;
  let index = 0;
  let given = 0;
  return {
    take(chunk) {
      const bytes = carried.length > 0 ? Buffer.concat([carried, chunk]) : chunk;
      const length = Math.floor(bytes.length / FRAME_BYTES);
      carried = Buffer.from(bytes.subarray(length * FRAME_BYTES));
      const out: Buffer[] = [];
      for (let span = spans[index]; span && span.from + given < at + length; span = spans[index]) {
        const from = span.from + given - at;
        const count = Math.min(span.count - given, length - from);
        const samples = Buffer.from(bytes.subarray(from * FRAME_BYTES, (from + count) * FRAME_BYTES));
        soften(samples, given, span.count);
        out.push(samples);
        given += count;
        if (given < span.count) break;
        index += 1;
        given = 0;
      }
      at += length;
      return out;
    },
    end() {
      const missing = spans.slice(index).reduce((sum, { count }) => sum + count, 0) - given;
      return missing > 0 ? [Buffer.alloc(missing * FRAME_BYTES)] : [];
    },
  };
}
