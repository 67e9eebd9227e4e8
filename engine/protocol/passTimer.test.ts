/*
 * Drives the timer with a hand-set clock, so that stage borders and sums come out exact.
 */
import { expect, test } from 'vitest';
import { createPassTimer } from './passTimer.ts';

test('stages follow one another without gaps, and ffmpeg calls add up', () => {
  let clock = 100;
  const timer = createPassTimer('composite', () => clock);
  timer.enter('probe');
  clock = 100.5;
  timer.enter('composite');
  clock = 102;
  // Entering the same stage again adds no entry: "composite" still starts at 0.5 and runs to 104 -
  // 100 = 4.
  timer.enter('composite');
  timer.ffmpegEnded({ userSec: 1.5, systemSec: 0.25 });
  timer.ffmpegEnded({ userSec: 2, systemSec: 0.25 });
  clock = 104;
  expect(timer.timing()).toMatchObject({
    pass: 'composite',
    wall_s: 4,
    ffmpeg: { calls: 2, utime_s: 3.5, stime_s: 0.5 },
    stages: [
      { stage: 'probe', t0: 0, t1: 0.5 },
      { stage: 'composite', t0: 0.5, t1: 4 },
    ],
    stats: {},
  });
});
