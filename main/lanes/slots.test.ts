/*
 * Checks the order in which lanes start, promote, drop and release work. Each test fills the lanes
 * with tasks that end only on command, then compares the names of those started with the expected
 * order. Starts are synchronous when a lane is free, so many checks need no wait.
 */
import { describe, expect, it, vi } from 'vitest';
import { createSlots, isSlotDropped } from './slots.ts';

/** A task that runs until it is told to end, and notes when it began. */
function makeTasks() {
  const started: string[] = [];
  const endings = new Map<string, { end: () => void; fail: (error: Error) => void }>();
  const task = (name: string) => () =>
    new Promise<string>((resolve, reject) => {
      started.push(name);
      endings.set(name, { end: () => resolve(name), fail: reject });
    });
  // setImmediate fires after the pending promise callbacks, so a freed lane has already started
  // its next task when this resolves.
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  const end = async (name: string) => {
    endings.get(name)!.end();
    await settle();
  };
  const fail = async (name: string) => {
    endings.get(name)!.fail(new Error(name));
    await settle();
  };
  return { started, task, end, fail };
}

const background = { background: true };

describe('lanes', () => {
  it('keep one lane free for the foreground and serve it first', async () => {
    const { started, task, end } = makeTasks();
    const slots = createSlots(2);
    void slots.run(task('first'));
    // Two lanes give background work a ceiling of one. "first" already fills it, so the guess
    // waits although a lane is free.
    void slots.run(task('guess'), 'guess', background);
    expect(started).toEqual(['first']);
    void slots.run(task('second'));
    expect(started).toEqual(['first', 'second']);
    void slots.run(task('third'));
    await end('first');
    expect(started).toEqual(['first', 'second', 'third']);
    // One task still runs, which is the background ceiling, so the guess goes on waiting until
    // "third" ends.
    await end('second');
    expect(started).toHaveLength(3);
    await end('third');
    expect(started.at(-1)).toBe('guess');
    expect([slots.active, slots.waiting]).toEqual([1, 0]);
  });

  it('let background work take a single lane, but never pass a waiting foreground task', async () => {
    const { started, task, end } = makeTasks();
    // The ceiling never falls below one, or a single lane would never run background work.
    const slots = createSlots(1);
    void slots.run(task('guess'), 0, background);
    void slots.run(task('later guess'), 0, background);
    void slots.run(task('asked'));
    await end('guess');
    expect(started).toEqual(['guess', 'asked']);
  });

  it('start promoted work at once when a lane is free', () => {
    const { started, task } = makeTasks();
    const slots = createSlots(2);
    void slots.run(task('first'));
    void slots.run(task('guess'), 'a.mp4', background);
    expect(slots.promote((tag) => tag === 'b.mp4')).toBe(0);
    // Promotion serves the queue before it returns: one of two lanes is busy, so the guess starts
    // without a wait.
    expect(slots.promote((tag) => tag === 'a.mp4')).toBe(1);
    expect(started).toEqual(['first', 'guess']);
  });

  it('drop what waits, newest first, and never call it', async () => {
    const { task } = makeTasks();
    const slots = createSlots(1);
    void slots.run(task('running'));
    const dropped: string[] = [];
    const never = vi.fn();
    for (const name of ['old', 'new'])
      slots.run(never, name).catch((error) => isSlotDropped(error) && dropped.push(name));
    expect(slots.dropWaiting(() => false)).toBe(0);
    expect(slots.dropWaiting(() => true)).toBe(2);
    // One turn of the promise queue is enough for both catch handlers, which run in the order of
    // the rejections.
    await Promise.resolve();
    expect(dropped).toEqual(['new', 'old']);
    expect(never).not.toHaveBeenCalled();
    expect([slots.active, slots.waiting]).toEqual([1, 0]);
  });

  it('hand a failure to its caller and free the lane once', async () => {
    const { started, task, fail } = makeTasks();
    const slots = createSlots(1);
    const failing = slots.run(task('broken'));
    void slots.run(task('next'));
    // Attached before the task fails, so that the rejection already has a handler when it comes.
    const failure = expect(failing).rejects.toThrow('broken');
    await fail('broken');
    await failure;
    expect(started).toEqual(['broken', 'next']);
    // "next" holds the lane now; a lane freed twice would show 0 here.
    expect(slots.active).toBe(1);
    // Throws before it returns a promise; the caller must still get a rejection.
    const refuse = () => {
      throw new Error('before any wait');
    };
    await expect(createSlots(1).run(refuse)).rejects.toThrow('before any wait');
  });
});
