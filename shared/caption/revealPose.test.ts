/*
 * Follows a picture through its reveal, first as poses at single moments, then as the row of
 * stills that an export draws. Both rest on the same times: 0.6 s to enter, the hold, and 0.25 s
 * to leave.
 */
import { expect, test } from 'vitest';
import { revealAt, revealFrames, revealPose } from './revealPose.ts';

test('the picture enters, holds and leaves', () => {
  expect(revealPose('zoomIn', 0)).toEqual({ transform: 'scale(0.6000)', opacity: 0 });
  // Halfway the picture is already past its place, by 9.65% of its height, and has yet to swing
  // back.
  expect([0, 0.5].map((t) => revealPose('swipeUp', t).transform)).toEqual([
    'translateY(110.00%)',
    'translateY(-9.65%)',
  ]);
  const opacity = (hold: number | null, t: number) => revealAt('fadeIn', hold, t)?.opacity;
  expect(opacity(3, 0.3)).toBe(0.5);
  expect(opacity(3, 3.5)).toBe(1);
  // The hold ends at 0.6 + 3 = 3.6 s, so 3.725 s is halfway through the exit.
  expect(opacity(3, 3.725)).toBeCloseTo(0.5);
  expect(opacity(3, 3.85)).toBeUndefined();
  // A negative hold counts as 0: the exit starts at 0.6 s and has begun by 0.7 s.
  expect(opacity(-1, 0.7)).toBeLessThan(1);
  expect(opacity(null, 999)).toBe(1);
  expect(opacity(3, -0.1)).toBeUndefined();
});

test('its stills follow each other and end with the video', () => {
  // The exit would last from 1.6 to 1.85 s; the video's end at 1.7 s cuts it short.
  const frames = revealFrames(1, 1.7);
  expect(frames[0]).toMatchObject({ start: 0, phase: 'entering' });
  expect(frames.at(-1)).toMatchObject({ end: 1.7, phase: 'leaving' });
  for (const [index, frame] of frames.slice(1).entries()) expect(frame.start).toBeCloseTo(frames[index]!.end);
  expect(revealFrames(null, 5).at(-1)).toMatchObject({ start: 0.6, end: 5, phase: 'settled' });
  expect(revealFrames(null, 0.3).at(-1)).toMatchObject({ phase: 'entering', end: 0.3 });
});
