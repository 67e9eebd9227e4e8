import { wholeSamples } from './peakStream.ts';

export const ONSET_BIN_SAMPLES = 160;
const FULL_SCALE = 32_768;

/** Folds raw 16-bit samples into the loudness of each bin, in decibels, as they arrive. */
export class RmsDbStream {
  readonly #bins: number[] = [];
  #carry: Buffer = Buffer.alloc(0);
  #sum = 0;
  #inBin = 0;

  push(chunk: Buffer): void {
    const [bytes, rest] = wholeSamples(this.#carry, chunk, 2);
    this.#carry = rest;
    const samples = new Int16Array(bytes.buffer, bytes.byteOffset, bytes.length / 2);
    for (let i = 0; i < samples.length; i++) {
      const value = samples[i]!;
      this.#sum += value * value;
      if (++this.#inBin === ONSET_BIN_SAMPLES) this.flush();
    }
  }

  flush(): void {
    // Silence has no logarithm: the quietest bin counts as one step of 16 bits.
    const rms = Math.max(Math.sqrt(this.#sum / this.#inBin), 1);
    this.#bins.push(20 * Math.log10(rms / FULL_SCALE));
    this.#sum = 0;
    this.#inBin = 0;
  }

  end(): Float32Array {
    if (this.#inBin > 0) this.flush();
    return Float32Array.from(this.#bins);
  }
}
