import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installFlushBridge, registerFlush } from './flushRegistry.ts';

let happened: unknown[];
let request: (id: number, mayAsk: boolean) => void;

beforeEach(() => {
  happened = [];
  const note = (name: string) => (id?: number) => happened.push([name, id]);
  vi.stubGlobal('window', {
    lumvex: {
      onProjectFlush(listener: typeof request) {
        request = listener;
      },
      projectFlushed: note('flushed'),
    },
    lumvexExtras: { keepWindow: note('keep'), closeWindow: note('close') },
  });
});
afterEach(() => vi.unstubAllGlobals());

it('answers the host once every owner has written or failed, the newer one of a name', async () => {
  registerFlush('street', () => {
    throw new Error('disk full');
  });
  const unregisterOlder = registerFlush('clips', () => happened.push('older'));
  const unregister = registerFlush('clips', () =>
    new Promise((resolve) => setTimeout(resolve)).then(() => happened.push('newer')),
  );
  unregisterOlder();

  installFlushBridge(() => null);
  request(7, true);
  await expect.poll(() => happened).toEqual(['newer', ['flushed', 7]]);
  unregister();
});

const [kept, closed] = [
  ['keep', 7],
  ['close', undefined],
];

it.each([
  ['a quit asks nothing', Infinity, false, true, []],
  ['a window that may go', Infinity, true, true, [kept, 'asked', kept, closed]],
  ['a window that shall stay', Infinity, true, false, [kept, 'asked', kept]],
  ['a drive that wakes up in time is no question', 8000, true, null, [kept, closed]],
])('a save that takes long: %s', async (_, saveMs, mayAsk, mayClose, told) => {
  vi.useFakeTimers();
  const unregister = registerFlush(
    'project',
    () => new Promise((resolve) => saveMs < Infinity && setTimeout(resolve, saveMs)),
  );
  installFlushBridge(() => {
    if (mayClose === null) return null;
    happened.push('asked');
    return Promise.resolve(mayClose);
  });
  request(7, mayAsk);
  // The host's own limit.
  await vi.advanceTimersByTimeAsync(1499);
  expect(happened).toEqual(told.slice(0, 1));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(happened).toEqual(told);
  unregister();
  vi.useRealTimers();
});
