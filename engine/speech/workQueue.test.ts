/*
 * Checks that the queue shares out all work, holds back its producer and ends its waits on an
 * abort.
 */
import { expect, test } from 'vitest';
import { createWorkQueue } from './workQueue.ts';

test('every worker goes on until all work is done, and the producer waits for them', async () => {
  const queue = createWorkQueue<number>(2, new AbortController().signal);
  const taken: number[][] = [[], [], []];
  let put = 0;
  const workers = taken.map(async (mine) => {
    for (let item = await queue.take(); item !== undefined; item = await queue.take()) {
      mine.push(item);
      // Two items may lie in the queue, and one more may have left it without having reached its
      // worker's list yet.
      expect(put - taken.flat().length).toBeLessThanOrEqual(3);
      await new Promise(setImmediate);
    }
  });
  for (; put < 30; put += 1) await queue.put(put);
  queue.close();
  await Promise.all(workers);
  expect(taken.flat().toSorted((a, b) => a - b)).toEqual(Array.from({ length: 30 }, (_, index) => index));
  // An even share would be ten each; this only rules out that one worker is starved.
  expect(Math.min(...taken.map((mine) => mine.length))).toBeGreaterThan(5);
});

test('a cancelled run wakes whoever waits', async () => {
  const cancel = new AbortController();
  const queue = createWorkQueue<number>(1, cancel.signal);
  // Not awaited here: nothing is ever put, so only the abort can end it.
  const waiting = queue.take();
  cancel.abort(new Error('cancelled'));
  await expect(waiting).rejects.toThrow('cancelled');
  await expect(queue.take()).rejects.toThrow('cancelled');
});
