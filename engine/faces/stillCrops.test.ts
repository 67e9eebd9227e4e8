/*
 * Checks which still crop each stretch gets, from fractional face positions to whole pixels, and
 * when a crop is held over the next stretch.
 */
import { expect, test } from 'vitest';
import type { Face } from './detector.ts';
import { stillCrops } from './stillCrops.ts';

const face = (x: number, h = 0.3, y = 0.4): Face => ({ x, y, w: h * 0.4, h, score: 0.9 });
/**
 * Each stretch lasts 2 seconds and has one sampled frame.
 */
const stretch = (start: number, ...faces: Face[]) => ({ start, end: start + 2, frames: [faces] });
/** The centres of the crops, in hundredths of the width, with their starts. */
const centres = (...stretches: ReturnType<typeof stretch>[]) =>
  stillCrops(1920, 1080, stretches).segments.map(({ start, crops: [crop] }) => [
    start,
    Math.round((((crop?.keyframes[0]?.x ?? 0) + (crop?.w ?? 0) / 2) / 1920) * 100),
  ]);

test('frames the people of each stretch and jumps only when that shows more of them', () => {
  const two = [face(0.3), face(0.42)];
  expect(centres(stretch(0))).toEqual([[0, 50]]);
  expect(centres(stretch(0, face(0.7)))).toEqual([[0, 70]]);
  // The crop is about 0.32 wide and can't leave the frame, so its centre stops at 0.16.
  expect(centres(stretch(0, face(0.02)))).toEqual([[0, 16]]);
  expect(centres(stretch(0, ...two, face(0.9, 0.32)))).toEqual([[0, 36]]);
  // The crop around 0.3 still holds the face at 0.33, and a stretch without faces never moves it;
  // 0.8 lies outside, so a new segment starts at 9.
  expect(
    centres(
      stretch(0, face(0.3)),
      stretch(3, face(0.33)),
      stretch(6),
      stretch(9, face(0.8)),
      stretch(12, face(0.8)),
    ),
  ).toEqual([
    [0, 30],
    [9, 80],
  ]);
});

test('covers the clip without gaps, in even pixels inside the frame, with the face it shows', () => {
  // The first segment lasts until the next stretch starts at 5, not until its own end at 2. The
  // second crop is pushed against the right edge: 1920 - 607.5 = 1312.5, rounded up to 1313.
  const { segments } = stillCrops(1920, 1080, [stretch(0, face(0.3)), stretch(5, face(0.99))]);
  expect(segments).toEqual([
    expect.objectContaining({ start: 0, end: 5 }),
    {
      start: 5,
      end: 7,
      layout: 'single',
      crops: [
        {
          track: 1,
          w: 606,
          h: 1080,
          keyframes: [
            { t: 5, x: 1313, y: 0 },
            { t: 7, x: 1313, y: 0 },
          ],
          face: [
            { t: 5, x: 1901, y: 432, h: 324 },
            { t: 7, x: 1901, y: 432, h: 324 },
          ],
        },
      ],
    },
  ]);
});

test('a frame taller than 9:16 is cut above and below the face', () => {
  // The face's level, 0.2, lies less than 0.4 crop heights below the top, so y is clamped to 0.
  const [segment] = stillCrops(1000, 3000, [stretch(0, face(0.5, 0.1, 0.2))]).segments;
  expect(segment?.crops[0]).toMatchObject({ w: 1000, h: 1776, keyframes: [{ x: 0, y: 0 }, { y: 0 }] });
});
