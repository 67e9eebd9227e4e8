import { setImmediate as turn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { runInPool } from './runInPool.ts';

test('takes the cores that become free, one by one and no more than it may', async () => {
  let cores = 2;
  const busy: (() => void)[] = [];
  const hasFreeCore = () => turn().then(() => busy.length < cores);
  const ended = runInPool(
    [1, 2, 3, 4, 5, 6],
    { first: 2, most: 4, hasFreeCore },
    () => new Promise((end) => busy.push(end)),
  );
  const settle = async () => {
    for (let look = 0; look < 10; look++) await turn();
    return busy.length;
  };
  expect(await settle()).toBe(2);
  cores = 3;
  expect(await settle()).toBe(3);
  cores = 8;
  expect(await settle()).toBe(4);
  while (await settle()) busy.pop()?.();
  await ended;
});

test('a failure ends the wait for a core', async () => {
  const workers = { first: 1, most: 3, hasFreeCore: () => turn(false) };
  await expect(runInPool([1, 2, 3], workers, () => Promise.reject(new Error('torn')))).rejects.toThrow(
    'torn',
  );
});
