/*
 * Checks that frames reach their subscribers, and the thresholds for seeks and store writes.
 */
import { expect, it, vi } from 'vitest';
import {
  clearFrame,
  liveFrameTime,
  publishFrame,
  seekPending,
  shouldPublish,
  subscribeFrame,
} from './frameClock.ts';

it('tells every frame to all, also when one leaves meanwhile', () => {
  // Leaves during its own call; the second subscriber must still hear that frame.
  const leave = subscribeFrame(() => leave());
  const heard = vi.fn();
  const stop = subscribeFrame(heard);
  publishFrame(3);
  publishFrame(3.04);
  stop();
  expect(heard.mock.calls).toEqual([[3], [3.04]]);
  expect(liveFrameTime()).toBe(3.04);
  clearFrame();
  expect(liveFrameTime()).toBeNull();
});

it('tells a seek from the pause between two writes', () => {
  expect([seekPending(10, null), seekPending(10.3, 10), seekPending(10.2, 10)]).toEqual([false, true, false]);
  // The floor is inclusive: a move of 0.19 s is held back, 0.2 s is written.
  expect([shouldPublish(5, 5.19), shouldPublish(5, 5.2)]).toEqual([false, true]);
});
