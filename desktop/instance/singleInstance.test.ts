/*
 * Runs several claims on one user-data folder inside a single process, over real sockets. The
 * tests cover a race between launches, a socket left by a killed process, and the handover from an
 * instance that is leaving.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { claimInstance, type Launch } from './singleInstance.ts';

const launch = { argv: ['node', 'host', 'a.tessary'], workingFolder: '/work' };
const folder = (name = 'data') => {
  const path = join(scratchFolder(), name);
  mkdirSync(path);
  return path;
};

// The second name has 180 characters, beyond the limit of 100 for a socket path, so outside
// Windows the instances meet in a temporary folder.
test.each([['data'], ['a folder whose name is too long for a socket '.repeat(4)]])(
  'one of many simultaneous launches is first and hears of the others (%s)',
  async (name) => {
    const userData = folder(name);
    const heard: Launch[] = [];
    const claims = await Promise.all(
      Array.from({ length: 5 }, () => claimInstance(userData, launch, (later) => heard.push(later))),
    );
    expect(claims.filter(({ isFirst }) => isFirst)).toHaveLength(1);
    expect(heard).toEqual(Array(4).fill(launch));
    for (const { release } of claims) release();
  },
);

test('a launch takes the place of a killed instance, and waits for one that is leaving', async () => {
  const userData = folder();
  const socket = join(userData, 'instance.sock');
  const killed = `require('net').createServer().listen(${JSON.stringify(socket)}, () => process.kill(process.pid, 9))`;
  // SIGKILL gives the child no chance to remove its socket file, and spawnSync returns only once
  // it is dead.
  spawnSync(process.execPath, ['-e', killed]);
  const first = await claimInstance(userData, launch, () => {});
  expect(first.isFirst).toBe(true);

  first.startLeaving();
  const next = claimInstance(userData, launch, () => {});
  expect(await Promise.race([next, new Promise((resolve) => setImmediate(resolve, 'waits'))])).toBe('waits');
  // Closing the server frees the place, and the waiting claim takes it on a later try, 50 ms
  // apart.
  first.release();
  expect((await next).isFirst).toBe(true);
  (await next).release();
});
