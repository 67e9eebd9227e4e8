/*
 * Feeds numbered samples through the cutter in chunks and joins what `take` and `end` return, so a
 * value out of place shows a wrong cut and a lowered one a fade.
 */
import { expect, test } from 'vitest';
import { createSoundCutter } from './soundCutter.ts';

/** Each sample tells its own number on the left side. */
const counting = (count: number): Buffer => {
  const bytes = Buffer.alloc(count * 4);
  for (let i = 0; i < count; i++) bytes.writeInt16LE(i, i * 4);
  return bytes;
};

const cut = (spans: { from: number; count: number }[], length: number, chunk: number): number[] => {
  const cutter = createSoundCutter(spans);
  const source = counting(length);
  const out: Buffer[] = [];
  for (let at = 0; at < source.length; at += chunk) out.push(...cutter.take(source.subarray(at, at + chunk)));
  const bytes = Buffer.concat([...out, ...cutter.end()]);
  return Array.from({ length: bytes.length / 4 }, (_, i) => bytes.readInt16LE(i * 4));
};

test('spans come out to the sample, with soft ends, however the stream is cut into chunks', () => {
  const spans = [
    { from: 1000, count: 2000 },
    { from: 5000, count: 1001 },
  ];
  // Chunks of 1 and 4097 bytes split the 4-byte samples, so a remainder has to be carried over;
  // 100,000 takes the 28,000 bytes whole.
  const results = [1, 4097, 100_000].map((chunk) => cut(spans, 7000, chunk));
  const [first] = results as [number[]];
  expect(results).toEqual([first, first, first]);
  expect(first).toHaveLength(3001);
  expect(first.slice(240, 1760)).toEqual(Array.from({ length: 1520 }, (_, i) => 1240 + i));
  expect(first[2500]).toBe(5500);
  // The outermost samples are scaled by 1/240: the loudest, 6000, comes out as 25.
  for (const edge of [0, 1999, 2000, 3000]) expect(Math.abs(first[edge]!)).toBeLessThan(30);
});

test('a source that ends early is followed by silence', () => {
  expect(cut([{ from: 0, count: 600 }], 400, 64).slice(400)).toEqual(Array(200).fill(0));
  // The span begins behind the source's end, so `end` alone supplies all five samples.
  expect(cut([{ from: 900, count: 5 }], 400, 64)).toEqual(Array(5).fill(0));
});
