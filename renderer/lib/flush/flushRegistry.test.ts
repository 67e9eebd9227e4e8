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

it.each([
  ['a quit asks nothing', false, true, []],
  ['a window that may go', true, true, [['keep', 7], 'asked', ['close', undefined]]],
  ['a window that shall stay', true, false, [['keep', 7], 'asked']],
])('a save that never ends: %s', async (_, mayAsk, mayClose, told) => {
  vi.useFakeTimers();
  const unregister = registerFlush('project', () => new Promise(() => {}));
  installFlushBridge(async () => {
    await null;
    happened.push('asked');
    return mayClose;
  });
  request(7, mayAsk);
  await vi.advanceTimersByTimeAsync(1499);
  expect(happened).toEqual(told.slice(0, 2));
  await vi.advanceTimersByTimeAsync(1000);
  expect(happened).toEqual(told);
  unregister();
  vi.useRealTimers();
});
