export const WAVEFORM_BUCKET_SIZE = 128;

/** Complete samples of a chunk that may begin anywhere in memory, and the bytes left over for the next one. */
function wholeSamples(carry: Buffer, chunk: Buffer, bytesEach: number): [samples: Buffer, rest: Buffer] {
  const joined = carry.length > 0 ? Buffer.concat([carry, chunk]) : chunk;
  const length = joined.length - (joined.length % bytesEach);
  const samples = joined.subarray(0, length);
  // Typed arrays only open on whole multiples of their element's size.
  const aligned =
    samples.byteOffset % bytesEach === 0 ? samples : Buffer.from(new Uint8Array(samples).buffer);
  return [aligned, joined.subarray(length)];
}

/** Folds raw 32-bit samples into the loudest of each bucket as they arrive. */
export class PeakStream {
  readonly #bucketSize: number;
  readonly #peaks: number[] = [];
  #carry: Buffer = Buffer.alloc(0);
  #peak = 0;
  #inBucket = 0;

  constructor(bucketSize = WAVEFORM_BUCKET_SIZE) {
    this.#bucketSize = bucketSize;
  }

  push(chunk: Buffer): void {
    const [bytes, rest] = wholeSamples(this.#carry, chunk, 4);
    this.#carry = rest;
    const samples = new Float32Array(bytes.buffer, bytes.byteOffset, bytes.length / 4);
    let peak = this.#peak;
    let inBucket = this.#inBucket;
    for (let i = 0; i < samples.length; i++) {
      const value = Math.abs(samples[i]!);
      if (value > peak) peak = value;
      if (++inBucket === this.#bucketSize) {
        this.#peaks.push(peak);
        peak = 0;
        inBucket = 0;
      }
    }
    this.#peak = peak;
    this.#inBucket = inBucket;
  }

  end(): Float32Array {
    if (this.#inBucket > 0) this.#peaks.push(this.#peak);
    return Float32Array.from(this.#peaks);
  }
}
