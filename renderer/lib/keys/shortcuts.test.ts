/*
 * Checks key matching, labels and the sheet against the real shortcut table, so an added, moved or
 * renamed entry shows up here. Presses are written as short strings that `press` turns into the
 * fields of a key event. The platform is passed in where modifiers or labels depend on it, which
 * keeps the results the same whatever machine runs them.
 */
import { describe, expect, it } from 'vitest';
import { type KeyPress, matchShortcutFor, shortcutsFor } from './matchShortcut.ts';
import { labelFor, withKeyFor } from './shortcutLabels.ts';
import { fileShortcutRows, shortcutRows, shortcutSections } from './shortcutRows.ts';
import { SHORTCUTS } from './shortcuts.ts';

/**
 * Held keys come first and the key last, so "ctrl&shift&Z" is Z with Control and Shift. "&" parts
 * them because "+" is itself a key under test.
 */
const press = (text: string): KeyPress => {
  const [key = '', ...held] = text.split('&').reverse();
  return {
    key,
    altKey: held.includes('alt'),
    ctrlKey: held.includes('ctrl'),
    metaKey: held.includes('meta'),
    shiftKey: held.includes('shift'),
  };
};

describe('a key', () => {
  // Without a mode the first matching row of the table wins: "i" is trim-in rather than
  // turn-start, and "4" a camera rather than a person. "Delete" yields null since its entry has no
  // binding.
  it.each([
    ['S', 'clips', 'split'],
    ['shift&S', 'clips', null],
    ['s', 'multicam', null],
    [' ', 'clips', 'play-pause'],
    ['shift& ', 'clips', null],
    ['shift&+', 'edit', 'zoom-in'],
    ['shift&ArrowLeft', 'edit', 'nudge-back'],
    ['ctrl&z', 'edit', 'undo'],
    ['ctrl&shift&Z', 'edit', 'redo'],
    ['ctrl&meta&z', 'edit', null],
    ['ctrl&y', 'edit', null],
    ['ctrl&0', 'edit', null],
    ['alt&Escape', 'edit', null],
    ['4', 'multicam', 'camera-4'],
    ['4', 'street', 'person-4'],
    ['5', 'street', null],
    ['i', undefined, 'trim-in'],
    ['4', undefined, 'camera-4'],
    ['Delete', undefined, null],
    ['shift&?', 'bulk', 'shortcuts'],
  ] as const)('%s in %s means %s', (text, mode, id) => {
    expect(matchShortcutFor(press(text), false, mode)).toBe(id);
  });

  // A Greek ζ at KeyZ still undoes, yet a typed Latin "y" there doesn't. One press can mean two
  // actions: "-" at Digit6 gives the camera first, then zoom-out, and in Edit, which has no
  // cameras, only zoom-out.
  it.each([
    ['Greek', 'ctrl&ζ', 'KeyZ', 'edit', ['undo']],
    ['French', 'é', 'Digit2', 'multicam', ['camera-2']],
    ['French', '-', 'Digit6', 'multicam', ['camera-6', 'zoom-out']],
    ['French', '-', 'Digit6', 'edit', ['zoom-out']],
    ['French', 'shift&?', 'KeyM', 'multicam', ['shortcuts']],
    ['English', 'shift&)', 'Digit0', 'multicam', []],
    ['German', 'ctrl&y', 'KeyZ', 'edit', []],
  ] as const)('on a %s keyboard, %s at %s in %s means %j', (_, text, code, mode, ids) => {
    expect(shortcutsFor({ ...press(text), code }, false, mode)).toEqual(ids);
  });

  it('has Command on a Mac where Control stands elsewhere', () => {
    expect(
      ['meta&z', 'meta&shift&z', 'ctrl&z', 'meta&ctrl&z'].map((key) => matchShortcutFor(press(key), true)),
    ).toEqual(['undo', 'redo', null, null]);
    expect([withKeyFor('Undo', 'undo', true), labelFor('undo', false), labelFor('none', true)]).toEqual([
      'Undo (⌘Z)',
      'Ctrl+Z',
      '',
    ]);
  });
});

describe('the sheet', () => {
  const ids = (mode: 'clips' | 'edit' | 'multicam') => shortcutRows(mode).map(({ id }) => id);
  const common = ['play-pause', 'undo', 'redo', 'zoom-in', 'zoom-out', 'zoom-fit', 'nudge-back', 'nudge-fwd'];

  it('lists what each mode has, the digits as one row', () => {
    // "split" counts twice, as Clips and Edit have an entry each; the digits count singly, nine
    // cameras and four people.
    expect(SHORTCUTS).toHaveLength(37);
    expect(ids('clips')).toEqual([...common, 'split', 'approve', 'delete', 'clear-selection', 'shortcuts']);
    expect(ids('edit')).toEqual([...common, 'split', 'delete', 'clear-selection', 'shortcuts']);
    expect(ids('multicam')).toEqual([
      ...common,
      'delete',
      'trim-in',
      'trim-out',
      'live-switch',
      'clear-selection',
      'shortcuts',
      'camera-1',
    ]);
    expect(shortcutRows('edit').find(({ id }) => id === 'split')?.title).toBe('Split at the playhead');
    expect(shortcutRows('street').at(-1)).toEqual({
      id: 'person-1',
      title: 'Switch to a person',
      keys: '1–4',
    });
    // The street mode isn't among the sections, though `shortcutRows` still serves it.
    expect(shortcutSections().map(({ mode }) => mode)).toEqual(['clips', 'edit', 'multicam']);
    expect(fileShortcutRows(true).map(({ keys }) => keys)).toEqual(['⌘N', '⌘O', '⌘S', '⇧⌘S']);
  });

  it.each([
    [0, 'Cut to a camera', '1–9'],
    [1, 'Cut to camera 1', '1'],
    [4, 'Cut to a camera', '1–4'],
    [12, 'Cut to a camera', '1–9'],
  ])('with %d cameras says "%s" (%s)', (count, title, keys) => {
    // Multicam has no person keys, so the camera row is the last.
    expect(shortcutRows('multicam', count).at(-1)).toEqual({ id: 'camera-1', title, keys });
  });
});
