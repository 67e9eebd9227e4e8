import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { cachedOnDisk } from './cachedOnDisk.ts';

const folder = mkdtempSync(join(tmpdir(), 'kept-'));
const engine = join(folder, 'engine.mjs');
vi.mock('../../neural/builtFile.ts', () => ({ builtFile: () => engine }));
afterAll(() => rmSync(folder, { recursive: true }));

test('the same question about an unchanged file is answered once', async () => {
  const path = join(folder, 'talk.mp4');
  const cache = join(folder, 'cache');
  writeFileSync(path, 'one');
  let looked = 0;
  const ask = (question: unknown, where: string | null = cache) =>
    cachedOnDisk(where, path, question, async () => {
      looked += 1;
      return { words: looked };
    });
  expect(await ask(['words', 0, 10])).toEqual({ words: 1 });
  expect(await ask(['words', 0, 10])).toEqual({ words: 1 });
  expect(await ask(['words', 0, 11])).toEqual({ words: 2 });
  writeFileSync(path, 'another');
  expect(await ask(['words', 0, 10])).toEqual({ words: 3 });
  writeFileSync(engine, '');
  expect(await ask(['words', 0, 10]), 'another engine').toEqual({ words: 4 });
  utimesSync(engine, 1, 1);
  expect(await ask(['words', 0, 10]), 'its next build').toEqual({ words: 5 });
  expect(await ask(['words', 0, 10], null)).toEqual({ words: 6 });
  // What is wrong with a missing file, its reader says best.
  const missing = cachedOnDisk(cache, join(folder, 'gone.mp4'), 'x', () => Promise.reject('no video'));
  await expect(missing).rejects.toBe('no video');
  // A folder that can't be written to only costs time.
  expect(await ask('x', join(path, 'no folder'))).toEqual({ words: 7 });
});
