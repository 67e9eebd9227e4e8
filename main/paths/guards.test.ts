/*
 * Tries the path checks on a scratch folder with a video, a hard link to it, a subfolder and a
 * file called "-y". The process moves into that folder, so that relative names are tested too, and
 * moves back at the end.
 */
import { linkSync, mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { hasMediaExt, hasPlayableExt } from '../../shared/media/extensions.ts';
import { isExistingFile, isSafeLocalInput, isSameFile, isWithin, leadsWithinAny } from './guards.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-guards-'));
const video = join(folder, 'take.mp4');
const start = process.cwd();

beforeAll(() => {
  writeFileSync(video, 'x');
  // It really exists, so refusing it below can only be due to the leading dash.
  writeFileSync(join(folder, '-y'), 'x');
  linkSync(video, join(folder, 'link.mp4'));
  mkdirSync(join(folder, 'folder'));
  process.chdir(folder);
});
afterAll(() => {
  // Must come before the removal: some systems refuse to delete the folder a process stands in.
  process.chdir(start);
  rmSync(folder, { recursive: true });
});

it('takes only existing local paths that no program reads as an option', () => {
  for (const path of [video, 'take.mp4', join(folder, 'folder')]) expect(isSafeLocalInput(path)).toBe(true);
  for (const value of ['', '-y', join(folder, 'gone.mp4'), 7, null, [video], undefined])
    expect(isSafeLocalInput(value)).toBe(false);
  expect(isExistingFile(video)).toBe(true);
  expect(isExistingFile(join(folder, 'folder'))).toBe(false);
});

it.each([
  ['/out/clip', '/out/clip', true],
  ['/out/clip', '/out/clip/a/b.mp4', true],
  ['/out/clip/', '/out/clip/b.mp4', true],
  ['/', '/anything', true],
  ['/out/clip', '/out/clips', false],
  ['/out/clip', '/out/clip/../b.mp4', false],
  ['', '/out', false],
])('isWithin(%j, %j) is %s', (root, path, within) => {
  expect(isWithin(root, path)).toBe(within);
});

it('looks at no folder on a silent drive to tell whether a file may be written elsewhere, or there', () => {
  // The spy still calls the real function, and `using` takes it off when the test ends.
  using look = vi.spyOn(realpathSync, 'native');
  // The folder that contains the path is tried first although it is listed second, and its match
  // ends the search.
  expect(leadsWithinAny(['/silent', folder], join(folder, 'new.mp4'))).toBe(true);
  expect(leadsWithinAny(['/silent', folder], '\0/silent/new.mp4')).toBe(false);
  expect(look).not.toHaveBeenCalledWith('/silent');
});

it('knows one file by its hard links', () => {
  expect(isSameFile(video, join(folder, 'link.mp4'))).toBe(true);
  expect(isSameFile(video, 'folder/../take.mp4')).toBe(true);
  expect(isSameFile(video, join(folder, '-y'))).toBe(false);
  // Neither file can be looked up, and that counts as different.
  expect(isSameFile('/gone/a.mp4', '/gone/b.mp4')).toBe(false);
});

it('sorts files by their last extension in any letter case', () => {
  expect([hasMediaExt('A.MKV'), hasPlayableExt('A.MKV')]).toEqual([true, true]);
  expect([hasMediaExt('a.wav'), hasPlayableExt('a.wav')]).toEqual([false, true]);
  expect(hasPlayableExt('a.mp4.part')).toBe(false);
});
