import { expect, it, vi } from 'vitest';
import { installFlushBridge, registerFlush } from './flushRegistry.ts';

it('answers the host once every owner has written or failed, the newer one of a name', async () => {
  const happened: unknown[] = [];
  let request = (_id: number) => {};
  vi.stubGlobal('window', {
    lumvex: {
      onProjectFlush(listener: typeof request) {
        request = listener;
      },
      projectFlushed: (id: number) => happened.push(id),
    },
  });
  registerFlush('street', () => {
    throw new Error('disk full');
  });
  const unregisterOlder = registerFlush('clips', () => happened.push('older'));
  registerFlush('clips', () =>
    new Promise((resolve) => setTimeout(resolve)).then(() => happened.push('newer')),
  );
  unregisterOlder();

  installFlushBridge();
  request(7);
  await expect.poll(() => happened).toEqual(['newer', 7]);
  vi.unstubAllGlobals();
});
