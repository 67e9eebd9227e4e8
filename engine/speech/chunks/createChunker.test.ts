import { expect, test } from 'vitest';
import { endOf, toWindows } from './chunk.ts';
import { createChunker } from './createChunker.ts';

/** Seconds of silence and of speech in turn, from second 100 of a file. */
function chunksOf(lengths: readonly number[]): number[][] {
  const chunker = createChunker(100);
  const windows = lengths.flatMap((seconds, index) =>
    Array(toWindows(seconds)).fill({
      samples: new Float32Array(0),
      power: (index % 2) / 100,
      speech: index % 2,
    }),
  );
  return [...chunker.take(windows), ...chunker.end()].map((chunk) =>
    [chunk.startSec, endOf(chunk)].map(Math.round),
  );
}

test.each([
  ['a click is no speech', [5, 0.05, 5], []],
  [
    'short pauses stay inside, long ones part',
    [3, 2, 1, 2, 10, 2],
    [
      [103, 108],
      [118, 120],
    ],
  ],
  [
    'long talk is cut in its longest pause',
    [0, 14, 0.1, 3.7, 0.5, 11.7],
    [
      [100, 118],
      [118, 130],
    ],
  ],
])('%s', (_, lengths, chunks) => {
  expect(chunksOf(lengths)).toEqual(chunks);
});
