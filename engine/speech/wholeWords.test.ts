/*
 * Checks when a word's end is moved into the speech that follows it, and when it stays.
 */
import { expect, test } from 'vitest';
import type { Chunk } from './chunks/chunk.ts';
import { WINDOW_SEC } from './chunks/chunk.ts';
import { wholeWords } from './wholeWords.ts';

/** One letter for each tenth of a second from second 10 on: "s" is speech. */
const heard = (sound: string): Chunk => ({
  startSec: 10,
  windows: Array.from({ length: Math.floor(sound.length / 10 / WINDOW_SEC) }, (_, at) => ({
    samples: new Float32Array(0),
    power: 0.01,
    speech: sound[Math.floor(at * WINDOW_SEC * 10)] === 's' ? 1 : 0,
  })),
});
const said = (text: string, start: number, end: number) => ({ text, start, end });

// In the first row speech goes on from 10.4 to 11.0; less the spare 0.15 s, the word ends at
// 10.85. In the second only 0.1 s follows, less than the spare, so nothing is added. In the last
// the "um" owns that speech.
test.each([
  ['a name that the recogniser left out', 'ssssssssss------ssss', 11.6, [], 10.85],
  ['a pause', 'sssss-----ssssssssss', 11.6, [], 10.4],
  ['a pause that is never cut', 'sssssssss--sssssssss', 11.1, [], 10.4],
  ['an "um"', 'ssssssssss------ssss', 11.6, [said('um', 10.4, 11)], 10.4],
])('a word before %s', (_, sound, next, fillers, end) => {
  const words = [said('Dana', 10, 10.4), said('welcome', next, 12)];
  const [dana, welcome] = wholeWords(heard(sound), words, fillers);
  expect(dana!.end).toBeCloseTo(end, 1);
  expect(welcome).toEqual(words[1]);
});
