/*
 * Checks the clip edits of the editor store together with the shared undo router. Every test
 * starts from the store's initial state with two clips, `a` and `b`, and no history. Many checks
 * use `toBe`, because an untouched clip or history must stay the very same object, not just an
 * equal one.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { EMPTY_EDITS, type WordEdits } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import {
  canRedo,
  foldStep,
  redoIn,
  registerUndoDomain,
  stepMark,
  undoIn,
  undoLabel,
} from '../../lib/undo/undoRouter.ts';
import { installEditorUndo } from './editorUndo.ts';
import { useEditor } from './useEditor.ts';

const editor = () => useEditor.getState();
const clip = (id: string) => editor().queue.find((candidate) => candidate.id === id)!;
const add = (name: string) => editor().addClip({ path: `/v/${name}`, name, durationSec: 60 });
const edits = (change: Partial<WordEdits>): WordEdits => frozen({ ...EMPTY_EDITS, ...change });
const piece = (start: number, end: number) => [frozen({ id: 'p', start, end })];

let a = '';
let b = '';
beforeEach(() => {
  useEditor.setState(useEditor.getInitialState(), true);
  installEditorUndo();
  a = add('a');
  b = add('b');
});

/**
 * Follows the order of a real drag: remember the clip, write the pieces, then cancel, which drops
 * the step only if nothing changed.
 */
function trim(id: string, start: number, end: number): void {
  const before = editor().beginEditorTrim(id, UNDO_LABEL.trim);
  editor().writePieces(id, piece(start, end));
  editor().cancelEditorTrim(before);
}

describe('undo', () => {
  it('gives back the clip that was edited, whichever is selected', () => {
    const untouched = clip(b);
    trim(a, 5, 20);
    const trimmed = clip(a);
    editor().selectClip(b);
    undoIn('edit');
    expect(clip(a).trim).toBeUndefined();
    redoIn('edit');
    expect(clip(a)).toEqual(trimmed);
    expect(clip(b)).toBe(untouched);
  });

  it('keeps no step, and every redo, of a change that changed nothing', () => {
    trim(a, 5, 20);
    undoIn('edit');
    const { history } = editor();
    const before = editor().beginEditorTrim(b, UNDO_LABEL.trim);
    // A second begin with no change in between adds no second step, so `past` stays at 1.
    editor().beginEditorTrim(b, UNDO_LABEL.trim);
    expect(editor().history.past).toHaveLength(1);
    editor().cancelEditorTrim(before);
    // Cancelling puts back the earlier history object itself, and with it the redo that the begin
    // had put at risk.
    expect(editor().history).toBe(history);
    expect(canRedo('edit')).toBe(true);
  });

  it('never empties a clip that was away while its step was undone', () => {
    trim(a, 5, 20);
    const removed = clip(a);
    editor().removeClip(a);
    undoIn('edit');
    // The clip comes back still trimmed, although its step was undone while it was away. Neither
    // redo nor undo may then touch it.
    editor().restoreClip(removed, 0);
    redoIn('edit');
    expect(clip(a)).toBe(removed);
    undoIn('edit');
    expect(clip(a)).toBe(removed);
  });

  it('remembers nothing of a clip that is not there', () => {
    editor().beginEditorTrim('gone', UNDO_LABEL.trim);
    editor().setWordEdits('gone', EMPTY_EDITS);
    expect(editor().history.past).toEqual([]);
  });
});

// Without earlier edits there is nothing to compare, so the label is the general one; a changed
// `cutGaps` gets the general label too.
it.each([
  [undefined, edits({ cut: ['0|a'] }), 'transcript change'],
  [edits({}), edits({ cut: ['0|a'] }), 'word cut in the transcript'],
  [edits({ hidden: ['0|a', '1|b'] }), edits({ hidden: ['0|a'] }), 'word restore in the transcript'],
  [edits({}), edits({ overrides: { '0|a': 'A' } }), 'word correction in the transcript'],
  [edits({}), edits({ cutGaps: ['0|a>1|b'] }), 'transcript change'],
])('names a transcript change from %j to %j', (before, next, label) => {
  // `writeWordEdits` pushes no step, so the label read below belongs to `setWordEdits`.
  if (before) editor().writeWordEdits(a, before);
  editor().setWordEdits(a, next);
  expect(undoLabel('edit')).toBe(label);
  expect(clip(a).wordEdits).toBe(next);
});

it('takes an automatic edit back as one step, with what other stores did for it', () => {
  const zoom: Zoom = frozen({ id: 'z', start: 1, end: 3, scale: 1.2, ease: 'snap', origin: 'auto' });
  const undone: string[] = [];
  registerUndoDomain('edit', {
    id: 'other',
    getHistory: () => null,
    undo() {},
    redo() {},
    clearFuture() {},
    // `push` answers the new length, so the comparison is true and reports that this domain undid
    // something.
    undoGroup: (group) => undone.push(`group ${group}`) > 0,
  });
  const before = clip(a);
  const mark = stepMark();
  editor().applyAutoEdit(a, {
    wordEdits: edits({ cut: ['0|a'] }),
    zooms: [zoom],
    pieces: piece(2, 40),
    autoTrim: { start: 2, end: 40 },
  });
  // This pushes a second step after the one of `applyAutoEdit`. Removing an automatic zoom also
  // records its span, here 1 to 3.
  editor().editZooms(a, [], UNDO_LABEL.zoomRemove);
  expect(clip(a)).toMatchObject({ autoEdited: true, autoZoomsRemoved: [{ start: 1, end: 3 }] });
  // Folds the steps made since `mark` into one, so a single undo gets back to `before` and asks
  // the other domain once.
  foldStep('edit', mark, UNDO_LABEL.autoEdit);
  expect(undoLabel('edit')).toBe('auto-edit');
  undoIn('edit');
  expect(clip(a)).toEqual(before);
  expect(undone).toHaveLength(1);
  redoIn('edit');
  expect(clip(a).zooms).toEqual([]);
});
