/*
 * Checks which name a new video gets when files on disk or names promised to others stand in its
 * way.
 */
import { writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../tests/drivers/scratchFolder.ts';
import { freeVideoPath } from './freeVideoPath.ts';

test('a video goes beside what lies there, and beside what others are about to write', () => {
  const folder = scratchFolder();
  const at = (name: string) => join(folder, name);
  const free = (name: string, ...taken: string[]) => basename(freeVideoPath(at(name), taken.map(at)));
  expect(free('C0001.mp4')).toBe('C0001.mp4');
  for (const name of ['C0001.mp4', 'C0001 (2).mp4']) writeFileSync(at(name), '');
  // Disk holds the plain name and (2), so (3) is free; once promised, even in other letter case,
  // it gives way to (4).
  expect([free('C0001.mp4'), free('C0001.mp4', 'c0001 (3).MP4')]).toEqual(['C0001 (3).mp4', 'C0001 (4).mp4']);
});
