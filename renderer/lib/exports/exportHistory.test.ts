import { afterEach, expect, it, vi } from 'vitest';
import { load, relTime, withExports } from './exportHistory.ts';

afterEach(() => vi.unstubAllGlobals());

it('keeps the newest fifty, each file once', () => {
  const first = withExports([], ['/a.mp4', '', '/b.mp4'], 1);
  expect(first.map(({ path }) => path)).toEqual(['/a.mp4', '/b.mp4']);
  const again = withExports(first, ['/b.mp4'], 2);
  expect(again.map(({ path, at }) => [path, at])).toEqual([
    ['/b.mp4', 2],
    ['/a.mp4', 1],
  ]);
  expect(withExports(first, [''], 3)).toBe(first);
  const many = Array.from({ length: 50 }, (_, i) => `/${i}.mp4`);
  expect(withExports(first, many, 4)).toHaveLength(50);
});

it.each([
  [59_000, 'just now'],
  [-5000, 'just now'],
  [61_000, '1m ago'],
  [3.98 * 3_600_000, '3h ago'],
  [(6 * 24 + 23) * 3_600_000, '6d ago'],
])('%d ms later it reads %s', (elapsed, text) => {
  expect(relTime(1e12, 1e12 + elapsed)).toBe(text);
});

it.each([
  ['', []],
  ['{}', []],
  ['no json', []],
  ['[{"id":"a","path":"/a","at":1},{"id":"b","path":"/b"},null]', [{ id: 'a', path: '/a', at: 1 }]],
])('reads %s', (stored, items) => {
  vi.stubGlobal('localStorage', { getItem: () => stored });
  expect(load()).toEqual(items);
});
