import type { StatsFs } from 'node:fs';
import { statfs } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { checkDestination } from './checkDestination.ts';

vi.mock('node:fs/promises', async (original) => ({ ...(await original<object>()), statfs: vi.fn() }));

test.each([
  ['a full drive is told before the work, not after it', { blocks: 1000, bavail: 2 }, true],
  ['a drive that does not tell its size may have room', { blocks: 0, bavail: 0 }, false],
])('%s', async (_, drive, isFull) => {
  vi.mocked(statfs).mockResolvedValue({ ...drive, bsize: 4096 } as StatsFs);
  const told = await checkDestination(join(tmpdir(), 'video.mp4')).catch(({ message }) => message);
  expect(told).toBe(
    isFull
      ? `Not enough disk space in "${tmpdir()}" — free some space there, or choose another folder.`
      : undefined,
  );
});

test('a name that the drive refuses is told before the work, too', async () => {
  const refused = checkDestination(join(tmpdir(), 'no\0name.mp4'));
  await expect(refused).rejects.toThrow(/can't be saved as .* Choose another name or folder/);
});
