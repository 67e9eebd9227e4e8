import { afterEach, expect, it, vi } from 'vitest';
import { actionFor, firstEnabled, rovingIndex } from './menuKeys.ts';
import { openContextMenu, receiveMenus } from './openContextMenu.ts';
import { placeMenu } from './placeMenu.ts';

/** `x` marks an item that can't be chosen. */
const items = (text: string) => [...text].map((mark) => ({ disabled: mark === 'x' }));

it.each([
  ['opens back from the far edge', [1000, 10, 300, 200], [700, 10]],
  ['keeps its margin', [1, 1, 300, 200], [6, 6]],
  ['starts at the margin when it is too tall', [100, 300, 300, 900], [100, 6]],
] as const)('a menu %s', (_name, [x, y, width, height], [left, top]) => {
  expect(placeMenu(x, y, width, height, { width: 1024, height: 768 })).toEqual({ left, top });
});

it.each([
  ['ArrowDown', 3, 'xooo', 1],
  ['ArrowUp', 1, 'xoox', 2],
  ['ArrowUp', -1, 'ooo', 2],
  ['ArrowDown', 1, 'xox', 1],
  ['Home', 2, 'xooo', 1],
  ['End', 1, 'ooox', 2],
  ['ArrowDown', -1, 'xx', -1],
  ['a', 0, 'oo', null],
])('%s from %d in %s leads to %j', (key, current, marks, index) => {
  expect(rovingIndex(key, current, items(marks))).toBe(index);
});

it('keeps the editor’s keys from the editor, and no others', () => {
  const kind = (key: string, shortcut: string | null = null) =>
    actionFor({ key }, 0, items('oo'), shortcut).kind;
  expect(['Escape', 'Tab', 'Enter', ' ', 'End', 'Delete', 'q'].map((key) => kind(key))).toEqual([
    'close',
    'close',
    'activate',
    'activate',
    'move',
    'swallow',
    'pass',
  ]);
  expect(kind('s', 'split')).toBe('swallow');
  expect(firstEnabled(items('xx'))).toBeNull();
});

afterEach(() => vi.unstubAllGlobals());

it('opens only where a menu is shown, for a list, and not in the middle of a drag', () => {
  vi.stubGlobal('document', { activeElement: null });
  vi.stubGlobal('HTMLElement', class {});
  const receive = vi.fn();
  const open = (buttons = 0, ctrlKey = false, list = [{ id: 'a', label: 'A' }]) =>
    openContextMenu({ clientX: 1, clientY: 2, buttons, ctrlKey }, list, () => {});
  expect(open()).toBe(false);
  const withdraw = receiveMenus(receive);
  expect([open(), open(2), open(1), open(4), open(1, true), open(0, false, [])]).toEqual([
    true,
    true,
    false,
    false,
    true,
    false,
  ]);
  expect(receive).toHaveBeenCalledTimes(3);
  receiveMenus(() => {});
  withdraw();
  expect(open()).toBe(true);
});
