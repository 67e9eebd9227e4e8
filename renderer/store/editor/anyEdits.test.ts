/*
 * Checks by random trial that undo and redo retrace the editor's queue. Each run draws a
 * transcript and up to 30 edits on two clips, applies them through the store, and keeps the queue
 * each time it becomes another object. Undoing to the end must then show those states backwards,
 * and redoing must show them forwards.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { sanitizeZooms } from '../../../shared/framing/sanitizeZooms.ts';
import { EMPTY_EDITS, type TranscriptWord } from '../../../shared/records/words.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { always } from '../../../tests/drivers/always.ts';
import { anyEditStep, anyTranscript, type EditStep } from '../../../tests/drivers/records/anyTranscript.ts';
import { frozen } from '../../../tests/drivers/records/frozen.ts';
import { clipPieces } from '../../lib/pieces/clipPieces.ts';
import { movePiece, trimPiece } from '../../lib/pieces/pieces.ts';
import { commitPieces, removePieceNamed, resetPieces, splitAt } from '../../lib/pieces/pieceTarget.ts';
import { redoIn, undoIn } from '../../lib/undo/undoRouter.ts';
import * as zooming from '../../lib/zooms/zoomList.ts';
import { installEditorUndo } from './editorUndo.ts';
import { editPieceTarget } from './pieceTarget.ts';
import { useEditor } from './useEditor.ts';

const SOURCE = { start: 0, end: 20 };
const editor = () => useEditor.getState();

/** The result of an operation, which must be its very input when it says the same. */
function changed<T>(before: T, next: T): boolean {
  // A new object with equal content fails the test: it would make an undo step that changes
  // nothing.
  if (next !== before) expect(next).not.toEqual(before);
  return next !== before;
}

let zoomIds = 0;

/** Everything a user can do to a clip; `n` picks among its pieces or zooms. */
function editsOf(clipId: string, words: readonly TranscriptWord[], step: EditStep, sec: number, n: number) {
  // Found each time, since none of the edits below removes a clip.
  const clip = editor().queue.find(({ id }) => id === clipId)!;
  const { wordEdits = EMPTY_EDITS, zooms = [] } = clip;
  const target = editPieceTarget(clipId);
  const pieces = clipPieces(clip);
  const pieceId = pieces[n % pieces.length]!.id;
  // Without zooms `n % 0` is NaN and the lookup finds nothing, so the zoom edits get an id that
  // matches none.
  const zoomId = zooms[n % zooms.length]?.id ?? 'none';
  const edge = n % 2 ? 'start' : 'end';
  const putPieces = (next: typeof pieces) => changed(pieces, next) && commitPieces(target, next, 'trim');
  const putZooms = (next: readonly Zoom[]) => {
    // Getting the same object back means that the result needed no repair.
    expect(sanitizeZooms(next)).toBe(next);
    if (changed(zooms, next)) editor().editZooms(clipId, next, 'zoom move');
  };
  // Built anew for each edit from the clip's present state, as functions, so that only the chosen
  // one runs.
  return [
    () => {
      const next = step(words, wordEdits);
      if (next !== wordEdits) editor().setWordEdits(clipId, next);
    },
    () => splitAt(target, sec),
    () => putPieces(trimPiece(pieces, target.source, pieceId, { [edge]: sec })),
    () => putPieces(movePiece(pieces, pieceId, sec / 5)),
    () => removePieceNamed(target, pieceId),
    () => resetPieces(target),
    () => putZooms(zooming.addZoomAt(zooms, sec, SOURCE, () => `zoom-${++zoomIds}`) ?? zooms),
    () => putZooms(zooming.moveZoom(zooms, zoomId, sec, SOURCE)),
    () => putZooms(zooming.resizeZoom(zooms, zoomId, edge, sec, SOURCE)),
    () => putZooms(zooming.setZoomStyle(zooms, zoomId, { ease: n % 2 ? 'snap' : 'smooth' })),
    () => putZooms(zooming.removeZoom(zooms, zoomId)),
  ];
}

/**
 * Seconds run from -1 to 22, past both ends of the 20-second source, so edits out of range are
 * tried too.
 */
const anyEdit = fc.record({
  clip: fc.nat(1),
  kind: fc.nat(),
  step: anyEditStep,
  sec: fc.integer({ min: -10, max: 220 }).map((tenths) => tenths / 10),
  n: fc.nat(5),
});

test('undo leads back through every state of the queue, one edit at a time, and redo forward again', () => {
  installEditorUndo();
  always(
    fc.property(anyTranscript, fc.array(anyEdit, { maxLength: 30, size: 'max' }), (words, edits) => {
      // Each run starts over, history included, or undo would lead into the run before.
      useEditor.setState(useEditor.getInitialState(), true);
      const ids = ['a', 'b'].map((name) =>
        editor().addClip({ path: `/${name}`, name, durationSec: SOURCE.end }),
      );
      // Taken after both clips were added, so the test also demands that undo stops there and
      // doesn't take the clips away.
      const states = [frozen(editor().queue)];
      for (const { clip, kind, step, sec, n } of edits) {
        // Wraps any number onto the eleven edits: a `kind` of 25 gives 25 % 11 = 3, which moves a
        // piece.
        const choices = editsOf(ids[clip]!, words, step, sec, n);
        choices[kind % choices.length]!();
        // An edit that was refused leaves the same queue and must leave no step, so it adds no
        // state.
        if (editor().queue !== states.at(-1)) states.push(frozen(editor().queue));
      }
      const visited = (go: typeof undoIn) => {
        const seen = [editor().queue];
        while (go('edit')) seen.push(editor().queue);
        return seen;
      };
      // Undo has to come first: it ends at the oldest state, from which redo sets out.
      expect(visited(undoIn)).toEqual(states.toReversed());
      expect(visited(redoIn)).toEqual(states);
    }),
  );
});
