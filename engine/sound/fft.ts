/** Cosines and sines for each length in use. */
const tables = new Map<number, { cos: Float64Array; sin: Float64Array }>();

function tableFor(size: number) {
  const angles = () => Float64Array.from({ length: size / 2 }, (_, k) => (-2 * Math.PI * k) / size);
  const table = tables.get(size) ?? { cos: angles().map(Math.cos), sin: angles().map(Math.sin) };
  tables.set(size, table);
  return table;
}

function swap(values: Float64Array, i: number, j: number): void {
  const held = values[i]!;
  values[i] = values[j]!;
  values[j] = held;
}

/** The fast Fourier transform, in place; both lists are as long as a power of two. */
export function fft(real: Float64Array, imaginary: Float64Array): void {
  const size = real.length;
  const { cos, sin } = tableFor(size);
  for (let i = 1, j = 0; i < size; i++) {
    let bit = size >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i >= j) continue;
    swap(real, i, j);
    swap(imaginary, i, j);
  }
  for (let length = 2; length <= size; length <<= 1) {
    const half = length >> 1;
    const stride = size / length;
    for (let start = 0; start < size; start += length) {
      for (let a = start, k = 0; a < start + half; a++, k += stride) {
        const b = a + half;
        const re = real[b]! * cos[k]! - imaginary[b]! * sin[k]!;
        const im = real[b]! * sin[k]! + imaginary[b]! * cos[k]!;
        real[b] = real[a]! - re;
        imaginary[b] = imaginary[a]! - im;
        real[a] = real[a]! + re;
        imaginary[a] = imaginary[a]! + im;
      }
    }
  }
}
