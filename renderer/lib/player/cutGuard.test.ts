/*
 * Tests the jump rules as a table, then the cut guard, its handle and the frame loop in motion. No
 * real display or video takes part: `frames` collects the requested callbacks and runs them on
 * `pass`, and `FakeVideo` holds a time and a paused flag that the tests set by hand. The size of
 * `waiting` shows whether a loop still runs.
 */
import { expect, test, vi } from 'vitest';
import { createCutGuardHandle, guardCuts } from './cutGuard.ts';
import { createFrameLoop } from './frameLoop.ts';
import { type JumpSpan, jumpFrom, splitJumps } from './jumps.ts';

/** Frames that pass when the test says so. */
function frames() {
  const waiting = new Map<number, () => void>();
  let id = 0;
  return {
    waiting,
    scheduler: {
      request: (callback: () => void) => {
        // Ids start at 1, because the frame loop reads 0 as no request pending.
        waiting.set(++id, callback);
        return id;
      },
      cancel: (request: number) => void waiting.delete(request),
    },
    pass() {
      const due = [...waiting.values()];
      // Emptied before the callbacks run: a live loop asks for its next frame from inside its
      // callback, and clearing afterwards would lose that request.
      waiting.clear();
      for (const callback of due) callback();
    },
  };
}

/**
 * Being an EventTarget, it delivers events to the guard's listeners, but a write to `currentTime`
 * fires none; tests dispatch `seeked` or `play` themselves.
 */
class FakeVideo extends EventTarget {
  paused = false;
  currentTime = 0;
}

const LOOKAHEAD = 0.04;
const toEnd = Number.POSITIVE_INFINITY;
const end: JumpSpan = { start: 9, end: toEnd, kind: 'end' };
const join: JumpSpan = { start: 5, end: toEnd, to: 1, kind: 'join' };
const seamless: JumpSpan = { start: 5, end: toEnd, to: 5.001, kind: 'join' };
const cut = (start: number, end: number): JumpSpan => ({ start, end });

// With a lookahead of 0.04 s, a cut at 1 is taken from 0.97 (reach 1.01) but not from 0.95 (reach
// 0.99). The end is tested before joins, and joins before cuts.
test.each<[string, number, JumpSpan[], ReturnType<typeof jumpFrom>]>([
  ['nothing to skip', 1, [], null],
  ['abutting cuts', 1.5, [cut(1, 2), cut(2, 3)], { to: 3, seek: true }],
  ['overlapping cuts', 1.5, [cut(1, 2.5), cut(2, 3)], { to: 3, seek: true }],
  ['a cut just ahead', 0.97, [cut(1, 2)], { to: 2, seek: true }],
  ['a cut further ahead', 0.95, [cut(1, 2)], null],
  ['a cut without length', 1, [cut(1, 1)], null],
  ['the end', 9.3, [end, cut(9.2, 12)], { to: 9, kind: 'end', seek: false }],
  ['a join just ahead of a cut', 4.97, [join, cut(4.9, 6)], { to: 1, kind: 'join', seek: true }],
  ['a seamless join reached', 5.01, [seamless], { to: 5.01, kind: 'join', seek: false }],
  ['a seamless join ahead', 4.99, [seamless], null],
])('jumping: %s', (_, sec, spans, jump) => {
  expect(jumpFrom(sec, splitJumps(spans), LOOKAHEAD)).toEqual(jump);
});

test('a playing element is moved over a cut and its owner told; a paused one is left alone', () => {
  const { scheduler, pass, waiting } = frames();
  const video = new FakeVideo();
  const onSkip = vi.fn();
  const guard = guardCuts(video, [cut(1, 2)], onSkip, scheduler);
  video.currentTime = 1.2;
  pass();
  expect(video.currentTime).toBe(2);
  // A cut without a kind calls back with one argument, not with an added undefined.
  expect(onSkip.mock.calls).toEqual([[2]]);

  guard.setSpans([{ start: 2, end: 4, kind: 'cut' }]);
  pass();
  expect(onSkip).toHaveBeenLastCalledWith(4, 'cut');

  video.paused = true;
  video.currentTime = 3;
  // The event still requests a frame although the element is paused. That frame finds nothing to
  // do and the loop goes idle, so `waiting` ends empty.
  video.dispatchEvent(new Event('seeked'));
  pass();
  expect(video.currentTime).toBe(3);
  expect(waiting.size).toBe(0);

  video.paused = false;
  guard.stop();
  video.dispatchEvent(new Event('play'));
  // Time 3 lies inside the cut from 2 to 4, so a listener that outlived `stop` would have moved
  // it.
  expect([video.currentTime, waiting.size]).toEqual([3, 0]);
});

test('a handle keeps spans and callback for whichever element comes', () => {
  const { scheduler, pass, waiting } = frames();
  const handle = createCutGuardHandle(scheduler);
  const [before, after] = [vi.fn(), vi.fn()];
  handle.update([cut(0, 1)], before);
  const video = new FakeVideo();
  handle.attach(video);
  // Replaced after attaching but before the frame: the guard must look the callback up when it
  // skips, not keep the one it started with.
  handle.update([cut(0, 1)], after);
  pass();
  expect([before.mock.calls, after.mock.calls]).toEqual([[], [[1]]]);
  handle.attach(null);
  expect(waiting.size).toBe(0);
});

test('a frame loop asks for one frame at a time, survives a failing one, and stops for good', () => {
  const { scheduler, pass, waiting } = frames();
  let live = true;
  const frame = vi.fn(() => {
    // The mock counts a call before running it, so only the first frame throws.
    if (frame.mock.calls.length === 1) throw new Error('broken frame');
  });
  const loop = createFrameLoop(frame, () => live, scheduler);
  expect(loop.pending).toBe(false);
  loop.kick();
  loop.kick();
  expect(waiting.size).toBe(1);
  expect(pass).toThrow('broken frame');
  live = false;
  // The failed frame had already requested this one, so it still runs once; with `live` now false,
  // no third is requested.
  pass();
  expect([frame.mock.calls.length, loop.pending]).toEqual([2, false]);
  loop.kick();
  loop.stop();
  loop.kick();
  expect([waiting.size, loop.pending]).toEqual([0, false]);
});
