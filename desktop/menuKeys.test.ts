/*
 * Presses keys against a small menu and compares the label of the entry found, where undefined
 * means that none matched. Both nested submenus are searched.
 */
import { expect, test } from 'vitest';
import { menuItemForKey } from './menuKeys.ts';
import type { KeyInput, MenuItem } from './types.ts';

const item = (label: string, accelerator: string, more: Partial<MenuItem> = {}): MenuItem => ({
  label,
  accelerator,
  click: () => {},
  ...more,
});
const menu: MenuItem[] = [
  { label: 'Edit', submenu: [{ role: 'undo', accelerator: 'Command+Z' }] },
  {
    label: 'File',
    submenu: [
      item('save', 'Command+S'),
      item('saveAs', 'Shift+Command+S'),
      item('off', 'Command+N', { enabled: false }),
    ],
  },
];
/**
 * Stands for Command+S unless a case overrides a field.
 */
const key = (given: Partial<KeyInput>): KeyInput => ({
  ...{ type: 'keyDown', key: 's', code: 'KeyS', repeat: false },
  ...{ control: false, meta: true, alt: false, shift: false },
  ...given,
});

// "ы" is no Latin letter, so the code KeyS supplies the "s". The undo entry has an accelerator but
// no click, and is therefore passed over.
test.each([
  ['its shortcut', {}, 'save'],
  ['one more modifier', { shift: true, key: 'S' }, 'saveAs'],
  ['another layout', { key: 'ы' }, 'save'],
  ['a held key', { repeat: true }, undefined],
  ['another modifier', { meta: false, control: true }, undefined],
  ['an unavailable entry', { key: 'n', code: 'KeyN' }, undefined],
  ["an entry of the system's own", { key: 'z', code: 'KeyZ' }, undefined],
])('%s', (_, given, label) => {
  expect(menuItemForKey(menu, key(given))?.label).toBe(label);
});
