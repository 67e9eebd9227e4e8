import { describe, expect, it, vi } from 'vitest';
import type { Transport } from '../player/transport.ts';
import { type EditorKeyDeps, handleEditorKey } from './editorKeys.ts';
import { handleScreenKey, modalHoldsKeys } from './modalKeys.ts';
import { FACE_MISSING_NOTE } from './streetKeys.ts';

/** Presses a key and tells what was called and whether the key was used up. */
function press(key: string, given: Partial<EditorKeyDeps>, held: Partial<KeyboardEvent> = {}) {
  const said: string[] = [];
  const preventDefault = vi.fn();
  const event = { key, altKey: false, ctrlKey: false, metaKey: false, shiftKey: false, repeat: false };
  const deps: EditorKeyDeps = {
    mode: 'edit',
    openShortcuts: () => void said.push('sheet'),
    announce: (text) => void said.push(text),
    transportFor: () =>
      ({ playing: () => false, play: () => void said.push('play') }) as unknown as Transport,
    undo: () => false,
    redo: () => true,
    zoom: null,
    nudge: (direction, big) => void said.push(`nudge ${direction} ${big}`),
    stage: null,
    ...given,
  };
  const used = handleEditorKey({ ...event, ...held, preventDefault }, deps);
  expect(preventDefault).toHaveBeenCalledTimes(used ? 1 : 0);
  return [used, ...said];
}

const refuses = (reason: string | null) => ({ split: () => false, refusalReason: () => reason });

const clipsKeys = (selectedId: string | null) => ({
  selectedId,
  playhead: 7,
  split: () => false,
  approve: vi.fn(),
  refusalReason: (id: string, sec: number) => `The ${id} at ${sec}`,
});

const multicam = (hasSelection = false) => {
  const keys = { take: vi.fn(), trim: vi.fn(), clearSelection: vi.fn(), toggleLive: vi.fn() };
  return { cameraCount: 3, hasSelection, ...keys };
};

const street = {
  lastUsed: null as unknown,
  people: [{ label: 'A', target: 'a' }],
  switchTo: (target: unknown) => target === 'a',
  faceMissing: () => true,
  endTurn: () => false,
  jump: (direction: -1 | 1) => direction > 0,
  trimHere: () => false,
  toggleFrameEdit: () => true,
};

describe('a key of the editor', () => {
  it.each([
    ['?', {}, [true, 'sheet']],
    [' ', {}, [true, 'play']],
    ['+', {}, [false]],
    ['ArrowLeft', {}, [true, 'nudge -1 false']],
    ['ArrowLeft', { nudge: null }, [false]],
    ['s', {}, [false]],
    ['s', { pieceSplit: refuses('Both parts') }, [true, "Can't split here — both parts"]],
    ['s', { pieceSplit: refuses(null) }, [false]],
    ['s', { mode: 'clips', clipsSplit: clipsKeys(null) }, [false]],
    ['s', { mode: 'clips', clipsSplit: clipsKeys('c') }, [true, "Can't split here — the c at 7"]],
    ['a', { mode: 'clips', clipsSplit: clipsKeys(null) }, [false]],
    ['a', { mode: 'clips', clipsSplit: clipsKeys('c') }, [true]],
    ['4', { mode: 'multicam', multicam: multicam() }, [false]],
    ['3', { mode: 'multicam', multicam: multicam() }, [true]],
    ['3', { mode: 'multicam' }, [false]],
    ['Escape', { mode: 'multicam', multicam: multicam() }, [false]],
    ['Escape', { mode: 'multicam', multicam: multicam(true) }, [true]],
    ['i', { mode: 'street', street }, [true, 'Click a person first — or press 1 to 4']],
    ['i', { mode: 'street', street: { ...street, lastUsed: 'b' } }, [true, 'Nothing to start here']],
    ['1', { mode: 'street', street }, [true, FACE_MISSING_NOTE]],
    ['2', { mode: 'street', street }, [false]],
    ['o', { mode: 'street', street }, [true, 'Nobody is talking here']],
    ['[', { mode: 'street', street }, [false]],
    ['}', { mode: 'street', street }, [true, 'Nothing to trim here — put the playhead inside the piece']],
  ] as [string, Partial<EditorKeyDeps>, unknown[]][])('%s with %o', (key, deps, outcome) => {
    expect(press(key, deps)).toEqual(outcome);
  });

  it('undoes and redoes, and leaves the key when there is nothing', () => {
    expect(press('z', {}, { ctrlKey: true })).toEqual([false]);
    expect(press('z', {}, { ctrlKey: true, shiftKey: true })).toEqual([true]);
  });

  it('clears the stage first, then the piece, then nothing', () => {
    const stage = { selected: true, clear: vi.fn() };
    const piece = { selected: true, clear: vi.fn() };
    const used = [{ stage, piece }, { piece }, { piece: { ...piece, selected: false } }].map((deps) =>
      press('Escape', deps),
    );
    expect(used).toEqual([[true], [true], [false]]);
    expect([stage.clear, piece.clear].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  });

  it('zooms with a digit’s key that types "-", unless there is a camera of that number', () => {
    const [zoomOut, keys] = [vi.fn(), multicam()];
    const zoom = { zoomIn() {}, zoomOut, reset() {} };
    for (const cameraCount of [5, 6])
      press('-', { mode: 'multicam', zoom, multicam: { ...keys, cameraCount } }, { code: 'Digit6' });
    expect([zoomOut.mock.calls.length, keys.take.mock.calls]).toEqual([1, [[5]]]);
  });

  it('switches live once, however long it is held', () => {
    const keys = multicam();
    for (const repeat of [false, true, true]) press('l', { mode: 'multicam', multicam: keys }, { repeat });
    expect(keys.toggleLive).toHaveBeenCalledTimes(1);
  });
});

const NONE = { confirm: false, shortcuts: false, schedule: false, ofMode: false, export: false };

it.each([
  [{}, null, false],
  [{ shortcuts: true }, 'shortcuts', false],
  [{ shortcuts: true }, 'clear-selection', true],
  [{ shortcuts: true, confirm: true }, 'shortcuts', true],
  [{ export: true }, null, true],
])('with %j open, the key %s is held: %s', (open, id, held) => {
  expect(modalHoldsKeys({ ...NONE, ...open }, id)).toBe(held);
});

it('leaves a screen with Escape, but not over a dialog', () => {
  const leave = vi.fn();
  const event = { altKey: false, ctrlKey: false, metaKey: false, shiftKey: false, preventDefault() {} };
  expect(handleScreenKey({ ...event, key: 's' }, leave, NONE)).toBe(false);
  expect(handleScreenKey({ ...event, key: 'Escape' }, leave, { ...NONE, confirm: true })).toBe(false);
  expect(handleScreenKey({ ...event, key: 'Escape' }, leave, NONE)).toBe(true);
  expect(leave).toHaveBeenCalledTimes(1);
});
