import { ONSET_BIN_SEC } from './onsets.ts';

/** The rate of the 16-bit mono samples that an onset envelope is made from. */
export const ONSET_SAMPLE_RATE = 16_000;
const ONSET_BIN_SAMPLES = ONSET_SAMPLE_RATE * ONSET_BIN_SEC;

/** Folds samples into the loudness of each bin as they arrive, in chunks of any size. */
export class RmsDbStream {
  private readonly bins: number[] = [];
  private squares = 0;
  private count = 0;
  /** The first byte of a sample that a chunk's end tore apart. */
  private carried: number | null = null;

  push(chunk: Uint8Array): void {
    let at = 0;
    if (this.carried !== null && chunk.length > 0) {
      this.add(this.carried | (chunk[0]! << 8));
      this.carried = null;
      at = 1;
    }
    for (; at + 1 < chunk.length; at += 2) this.add(chunk[at]! | (chunk[at + 1]! << 8));
    if (at < chunk.length) this.carried = chunk[at]!;
  }

  flush(): void {
    const rms = Math.sqrt(this.squares / this.count);
    this.bins.push(20 * Math.log10(Math.max(rms, 1) / 32768));
    this.squares = 0;
    this.count = 0;
  }

  end(): Float32Array {
    if (this.count > 0) this.flush();
    return Float32Array.from(this.bins);
  }

  private add(unsigned: number): void {
    const sample = (unsigned << 16) >> 16;
    this.squares += sample * sample;
    this.count += 1;
    if (this.count === ONSET_BIN_SAMPLES) this.flush();
  }
}
