/*
 * Runs overlay edits against the real editor store and undo router, and checks which steps they
 * leave behind. Drag placement is checked on its own, as plain arithmetic.
 */
import { beforeEach, expect, it } from 'vitest';
import { settleDrag } from '../../lib/stage/overlayDrag.ts';
import { hiddenOverlays } from '../../lib/stage/overlayElements.ts';
import { emptyHistory } from '../../lib/undo/history.ts';
import { canRedo, canUndo, foldStep, stepMark, undoIn, undoLabel } from '../../lib/undo/undoRouter.ts';
import { editorFields } from '../editor/editorState.ts';
import { useEditor } from '../editor/useEditor.ts';
import { getToast } from '../shell/toast.ts';
import { beginOverlayGesture, installOverlayUndo, removeOverlay, restoreOverlay } from './overlayEdits.ts';
import { useOverlays } from './useOverlays.ts';

const editor = useEditor.getState;

// The undo domains are registered first, then the editor and the overlay history start afresh, so
// no step leaks between tests.
beforeEach(() => {
  installOverlayUndo();
  useEditor.setState({ ...editorFields(), mode: 'edit' });
  useOverlays.setState({ history: emptyHistory() });
});

// The undone removal fills the redo list. The first move pushes a step, and `end` finds the box at
// its starting values and puts the earlier history back, redo list included.
it('leaves no step, and keeps the redo list, when a box is dragged back to where it began', () => {
  removeOverlay('wm');
  undoIn('edit');
  const { position } = editor().caption;
  const gesture = beginOverlayGesture('caption');
  gesture.move({ cx: 0.2, cy: 0.2 });
  gesture.move({ ...position });
  gesture.end();
  expect([canUndo('edit'), canRedo('edit')]).toEqual([false, true]);
});

// The watermark was never hidden, so restoring it adds no step. The other two restores fold into
// one, and a single undo hides both again.
it('takes back the overlays that one action restored together', () => {
  for (const el of ['caption', 'title'] as const) removeOverlay(el);
  const mark = stepMark();
  for (const el of ['caption', 'title', 'wm'] as const) restoreOverlay(el);
  foldStep('edit', mark, 'auto-edit');
  undoIn('edit');
  expect([hiddenOverlays('edit', editor()), canUndo('multicam')]).toEqual([['caption', 'title'], false]);
});

it('calls the title of a street interview its question, and offers it back only when there is one', () => {
  editor().setMode('street');
  removeOverlay('title');
  expect([getToast()?.text, undoLabel('street')]).toEqual([
    'Question removed',
    'removed question on the video',
  ]);
  // A question of blanks counts as none, so the hidden title is not offered for it.
  expect([' ', 'Why?'].map((question) => hiddenOverlays('street', editor(), question))).toEqual([
    [],
    ['title'],
  ]);
});

// An offset of 0.0259 from the centre snaps and one of 0.03 does not. A box 0.2 wide stops at
// 0.14, half its width plus a margin of 0.04; one 0.95 wide has no room for both margins, so it is
// centred across.
it.each([
  ['snaps inside the reach', { cx: 0.4741, cy: 0.5259 }, null, { cx: 0.5, cy: 0.5 }],
  ['is free outside it', { cx: 0.47, cy: 0.53 }, null, { cx: 0.47, cy: 0.53 }],
  ['keeps its margin', { cx: 0, cy: 0 }, { w: 0.2, h: 0.1 }, { cx: 0.14, cy: 0.07 }],
  ['stays centred when too wide', { cx: 0, cy: 0.3 }, { w: 0.95, h: 0.1 }, { cx: 0.5, cy: 0.3 }],
])('a dragged box %s', (_, wanted, box, { cx, cy }) => {
  expect(settleDrag(wanted, box, 0.5).position).toEqual({ cx: expect.closeTo(cx), cy: expect.closeTo(cy) });
});
