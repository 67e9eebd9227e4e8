/*
 * Feeds 60 synthetic striped frames for each case to the finder and compares the frame numbers it
 * reports as cuts.
 */
import { expect, test } from 'vitest';
import { createCutFinder } from './cutFinder.ts';

/** Stripes: another `scene` is another picture, and `shift` moves it. */
const picture = (scene: number, shift = 0, light = 0): Uint8Array =>
  Uint8Array.from({ length: 400 }, (_, i) => 100 + light + 60 * Math.sin((i + shift) * (0.2 + scene * 0.13)));

// Cuts at 20 and 24 lie within each other's window of 8 frames, so each must stand out despite the
// other. The flash lasts two frames and the old picture returns, hence no cut.
test.each<[string, (frame: number) => Uint8Array, number[]]>([
  ['cuts, also at the very end', (n) => picture(n < 20 ? 0 : n < 59 ? 1 : 2, n * 0.1), [20, 59]],
  ['a shot of four frames', (n) => picture(n < 20 ? 0 : n < 24 ? 1 : 2), [20, 24]],
  ['a jump within one picture', (n) => picture(0, n * 0.05 + (n < 30 ? 0 : 1)), [30]],
  ['a cut during a quick pan', (n) => picture(n < 30 ? 0 : 1, n), [30]],
  ['a series of still photos', (n) => picture(Math.floor(n / 12)), [12, 24, 36, 48]],
  ['no flash', (n) => picture(0, 0, n === 30 || n === 31 ? 80 : 0), []],
  ['no pan that begins at once', (n) => picture(0, Math.max(0, n - 30) * 3), []],
  ['no movement at a fifth of the frame rate', (n) => picture(0, Math.floor(n / 5) ** 2 / 12), []],
])('finds %s', (_, frameAt, cuts) => {
  const finder = createCutFinder(30);
  for (let frame = 0; frame < 60; frame++) finder.add(frameAt(frame));
  // At 30 fps judging lags 8 frames behind, so 52 to 59 are still open here; without this call the
  // cut at 59 would be missing.
  finder.end();
  expect(finder.cuts).toEqual(cuts);
});
