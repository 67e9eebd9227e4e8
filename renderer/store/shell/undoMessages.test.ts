/*
 * Follows the undo and redo messages through the real router and toast, with a small history of
 * numbers standing in for a mode's edits. The steps build on each other: first no mode has
 * anything to undo, then three do, then one step goes back and forth.
 */
import { afterEach, expect, it } from 'vitest';
import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { emptyHistory, pushHistory, redoHistory, undoHistory } from '../../lib/undo/history.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import { registerUndoDomain } from '../../lib/undo/undoRouter.ts';
import { dismissToast, getToast, runToastAction } from './toast.ts';
import { pressRedo, pressUndo, redoTitle, undoTitle, undoWithMessage } from './undoMessages.ts';

/**
 * When there is no step to take, the history stays as it is.
 */
function hold(mode: ProjectMode): void {
  let history = pushHistory(emptyHistory<number>(), 1, Object.is, UNDO_LABEL.clipTrim);
  registerUndoDomain(mode, {
    id: 'test',
    getHistory: () => history,
    undo: () => {
      history = undoHistory(history, 2)?.history ?? history;
    },
    redo: () => {
      history = redoHistory(history, 1)?.history ?? history;
    },
    clearFuture() {},
  });
}

afterEach(() => dismissToast());

it('hands a step back and forth, and says where there is none', () => {
  // The version for keys stays silent and returns false, while the one for buttons shows a
  // message.
  expect(undoWithMessage('clips')).toBe(false);
  expect(getToast()).toBeNull();
  pressUndo('clips');
  expect(getToast()?.text).toBe('Nothing to undo yet');

  // Street gets a step too, but the multi-cam title below names only Edit and Folder, since modes
  // that are not offered are left out.
  for (const mode of ['edit', 'bulk', 'street'] as const) hold(mode);
  expect(undoTitle('edit')).toBe('Undo clip trim (Ctrl+Z)');
  expect(undoTitle('multicam')).toBe(
    'Nothing to undo in Multi-cam — your Edit and Folder changes are still there',
  );

  pressUndo('edit');
  expect(getToast()).toMatchObject({ text: 'Undid clip trim', action: { label: 'Redo' } });
  expect(redoTitle('edit')).toBe('Redo clip trim (Ctrl+Shift+Z)');
  // The toast's button redoes the step and offers Undo in turn, which leaves nothing for
  // `pressRedo`.
  runToastAction();
  expect(getToast()).toMatchObject({ text: 'Redid clip trim', action: { label: 'Undo' } });
  pressRedo('edit');
  expect(getToast()?.text).toBe('Nothing to redo');
});
