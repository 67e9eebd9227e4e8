/*
 * Tests the list of recent projects and the check for a file's presence. Most cases write the
 * stored list first, then create the list with a presence test of their own, so that they decide
 * when and how each path is answered. Creating the list already starts a background pass, which is
 * why the order of creating, adding and waiting matters. The file is removed before each test, and
 * the folder after the last.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { isFilePresent } from './isFilePresent.ts';
import { createRecentProjects } from './recentProjects.ts';

const folder = mkdtempSync(join(tmpdir(), 'tessary-recent-'));
const file = join(folder, 'recent-projects.json');
const stored = () => JSON.parse(readFileSync(file, 'utf8'));
/**
 * setImmediate fires after the pending promise callbacks, so passes whose answers are already
 * there have finished by then.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));
const present = async () => true;

beforeEach(() => rmSync(file, { force: true }));
afterAll(() => rmSync(folder, { recursive: true }));

it('keeps the ten newest, without repeats, and tells every change', () => {
  const recent = createRecentProjects(file, { isPresent: present });
  const changed = vi.fn();
  const stop = recent.onChange(changed);
  for (let i = 1; i <= 11; i++) recent.add(`/p${i}`);
  recent.add('/p5');
  // Eleven additions push out /p1; adding /p5 again moves it to the front without pushing out
  // another.
  expect(recent.list()).toEqual(['/p5', '/p11', '/p10', '/p9', '/p8', '/p7', '/p6', '/p4', '/p3', '/p2']);
  expect(stored()).toEqual(recent.list());
  recent.forget('/unlisted');
  stop();
  recent.forget('/p5');
  // Eleven additions and the repeated one make twelve. Forgetting an unlisted path changes
  // nothing, and the last change comes after the listener has stopped.
  expect(changed).toHaveBeenCalledTimes(12);
});

it.each([
  ['a list with strange entries', JSON.stringify([1, '/a', null, '/b']), ['/a', '/b']],
  ['fifteen entries', JSON.stringify(Array.from({ length: 15 }, (_, i) => `/${i}`)), 10],
  ['no list', '{"a":1}', []],
  ['broken text', '[', []],
])('reads %s', (_, text, expected) => {
  writeFileSync(file, text);
  const list = createRecentProjects(file, { isPresent: present }).list();
  // A number stands for the expected length, a list for the exact content.
  expect(typeof expected === 'number' ? list.length : list).toEqual(expected);
});

it('drops entries whose file is gone, but not what is added meanwhile', async () => {
  writeFileSync(file, JSON.stringify(['/gone', '/saved again', '/here']));
  const recent = createRecentProjects(file, { isPresent: async (path) => path === '/here' });
  // This comes while the first pass is waiting. That pass spares the path, but the addition asks
  // for a second pass, which finds it absent and drops it.
  recent.add('/saved again');
  await settle();
  expect(recent.list()).toEqual(['/here']);

  writeFileSync(file, JSON.stringify(['/saved again']));
  const answers: ((present: boolean) => void)[] = [];
  const again = createRecentProjects(file, {
    isPresent: () => new Promise((answer) => answers.push(answer)),
  });
  again.add('/saved again');
  // Answers the test begun before the addition, so its result is out of date and must not remove
  // the path. The second pass then waits for an answer that isn't given here.
  answers[0]!(false);
  await settle();
  expect(again.list()).toEqual(['/saved again']);
});

it('stops testing while one test hangs, and still takes new entries', async () => {
  vi.useFakeTimers();
  writeFileSync(file, JSON.stringify(['/asleep', '/gone']));
  let wake = (_: boolean) => {};
  const isPresent = vi.fn((path: string) =>
    path === '/asleep'
      ? new Promise<boolean>((resolve) => (wake = resolve))
      : Promise.resolve(path !== '/gone'),
  );
  const recent = createRecentProjects(file, { isPresent });
  // Reaches the default time limit, after which the pass gives up on /asleep and never gets to
  // /gone.
  await vi.advanceTimersByTimeAsync(2000);
  recent.add('/new');
  await vi.advanceTimersByTimeAsync(0);
  expect(isPresent).toHaveBeenCalledTimes(1);
  expect(recent.list()).toEqual(['/new', '/asleep', '/gone']);

  // The late answer lifts the block but starts no pass; the next addition does that, and only then
  // is /gone dropped.
  wake(true);
  await vi.advanceTimersByTimeAsync(0);
  isPresent.mockImplementation(async (path) => path !== '/gone');
  recent.add('/newer');
  await vi.advanceTimersByTimeAsync(0);
  expect(recent.list()).toEqual(['/newer', '/new', '/asleep']);
  vi.useRealTimers();
});

it('keeps files of a drive that is not mounted', async () => {
  mkdirSync(join(folder, 'here'), { recursive: true });
  writeFileSync(join(folder, 'here/a.tessary'), '');
  expect(existsSync(join(folder, 'here'))).toBe(true);
  expect(await isFilePresent(join(folder, 'here/a.tessary'))).toBe(true);
  // A folder under the path doesn't count as a present file.
  expect(await isFilePresent(join(folder, 'here'))).toBe(false);
  expect(await isFilePresent(join(folder, 'here/gone.tessary'))).toBe(false);
  // The parent folder is missing as well, so nothing can be said about the file and it is kept.
  expect(await isFilePresent(join(folder, 'unmounted/gone.tessary'))).toBe(true);
});
