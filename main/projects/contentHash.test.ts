/*
 * Checks which facts of a file its hash covers, by rewriting one temporary file with a pinned
 * time.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { contentHash } from './contentHash.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-hash-'));
const file = join(folder, 'take.mp4');
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * utimesSync takes seconds, so 12.5 becomes the 12500 ms in the hashed prefix; pinning it leaves
 * content as the only difference.
 */
const hashOf = (content: string | Buffer, seconds = 12.5) => {
  writeFileSync(file, content);
  utimesSync(file, seconds, seconds);
  return contentHash(file);
};

it('covers size, time and the whole of a short file', async () => {
  const expected = createHash('sha256').update('3:12500:abc').digest('hex');
  expect(await hashOf('abc')).toBe(expected);
  expect(await hashOf('abc', 13)).not.toBe(expected);
  expect(await hashOf('')).toBe(createHash('sha256').update('0:12500:').digest('hex'));
});

it('reads the first and the last MiB of a long one', async () => {
  const long = Buffer.alloc(3 * 2 ** 20, 1);
  const hash = await hashOf(long);
  // Offset 1.5 MiB lies between the two ends that are read, 0 to 1 and 2 to 3 MiB, so the hash
  // stays.
  long[1.5 * 2 ** 20] = 2;
  expect(await hashOf(long)).toBe(hash);
  long[long.length - 1] = 2;
  expect(await hashOf(long)).not.toBe(hash);
});
