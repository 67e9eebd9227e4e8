/*
 * Checks what a typing title shows at a given time, which clicks it gets, and what the scheduler
 * sends to its sink. The whole call log is compared, so the order of cancels and plays matters
 * too.
 */
import { expect, it } from 'vitest';
import { createClickScheduler } from './clickScheduler.ts';
import { stageClickTimes, stageStills, stageTypewriterView } from './stageTypewriter.ts';

it.each([
  [0, false, 'full'],
  [0, true, 'hidden'],
  [0.14, false, 2],
  [5.4, true, 3],
  [5.6, false, 'hidden'],
])('shows a typing title at %f s (playing: %s) as %s', (t, playing, view) => {
  expect(stageTypewriterView(stageStills({}, 'a b'), t, playing)).toBe(view);
});

it('clicks for ink only', () => {
  expect([stageClickTimes({}, 'a b', true)?.length, stageClickTimes({}, '  ', true)]).toEqual([2, null]);
});

// Clicks lie at 0.1, 0.2 and 0.3 s. At frame 0.22 the second is 0.02 s late and plays without
// delay, while the first, 0.12 s late, is dropped.
it.each([
  ['queues each click once, just ahead', [0, 0.05, 0.11], ['cancel', '0 in 0.10', '1 in 0.09']],
  [
    'plays a click that is barely late and skips an older one',
    [-0.01, 0.22],
    ['cancel', '1 in 0.00', '2 in 0.08'],
  ],
  ['starts over after a seek back', [0.25, 0.15], ['cancel', '2 in 0.05', 'cancel', '1 in 0.05']],
  ['plays nothing that a stall passed over', [-0.1, 0.35], ['cancel', 'cancel']],
])('the click scheduler %s', (_, frames, expected) => {
  const calls: string[] = [];
  const scheduler = createClickScheduler([0.1, 0.2, 0.3], {
    play: (k, delay) => calls.push(`${k} in ${delay.toFixed(2)}`),
    cancel: () => calls.push('cancel'),
  });
  for (const t of frames) scheduler.frame(t);
  expect(calls).toEqual(expected);
});
