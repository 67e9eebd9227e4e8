/*
 * Exercises committing, splitting and removing pieces against an in-memory target instead of a
 * real store. Edits go through the target's callbacks, and the recorded labels show how many undo
 * steps each one asked for. A refused or needless edit must leave that record untouched.
 */
import { expect, test } from 'vitest';
import type { Piece } from '../../../shared/records/pieces.ts';
import * as editing from './pieceTarget.ts';

/** One clip of 20 s whose cut takes out its seconds 10 to 20, with the undo steps its store was asked for. */
function clipOf(...spans: [number, number][]) {
  let pieces: readonly Piece[] = spans.map(([start, end], i) => ({ id: `piece-${i}`, start, end }));
  let selected: string | null = 'piece-1';
  const steps: string[] = [];
  const target: editing.PieceTarget = {
    pieces: () => pieces,
    write: (next) => {
      pieces = next ?? [{ id: 'p0', start: 0, end: 20 }];
    },
    // `push` returns the new length, which serves as the mark; `cancel` ignores it, so a step
    // stays recorded once begun.
    begin: (label) => steps.push(label),
    cancel: () => {},
    source: () => ({ minSec: 0, maxSec: 20, cuts: [{ start: 10, end: 20 }] }),
    selected: () => selected,
    select: (id) => {
      selected = id;
    },
  };
  return { target, steps };
}

test('a list is committed as one step, unless it says no more than the present one', () => {
  const { target, steps } = clipOf([0, 20]);
  expect(editing.commitPieces(target, target.pieces(), 'trim')).toBe(false);
  // Null stands for the default piece, which 0–20 already describes, so nothing is written.
  expect(editing.commitPieces(target, null, 'trim')).toBe(false);
  expect(editing.commitPieces(target, [{ id: 'a', start: 0, end: 5 }], 'trim')).toBe(true);
  expect(steps).toEqual(['trim']);
});

test('the split key splits what is seen, and tells why it would not', () => {
  // The second piece plays from 4 to 6. While playing, the live time 4.2 falls 0.2 s into it, too
  // short for a first part; paused, 5 splits it at source second 1.
  const { target, steps } = clipOf([4, 8], [0, 2]);
  let playing = true;
  const keys = editing.pieceSplitKeys(target, {
    playing: () => playing,
    liveTime: () => 4.2,
    currentTime: () => 5,
  });
  expect([keys.refusalReason(), keys.split()]).toEqual([editing.SPLIT_REASON, false]);
  playing = false;
  expect([keys.refusalReason(), keys.split()]).toEqual([null, true]);
  expect(target.pieces()).toMatchObject([{ end: 8 }, { start: 0, end: 1 }, { start: 1, end: 2 }]);
  expect(steps).toEqual(['split on the timeline']);
});

test('a piece goes as long as something plays without it', () => {
  // The third piece lies wholly inside the cut and plays nothing. Once "piece-1" is gone,
  // "piece-0" is therefore the last that plays, though two are still listed.
  const { target, steps } = clipOf([0, 2], [4, 8], [11, 15]);
  expect(editing.removePieceNamed(target, 'gone')).toBeNull();
  expect(editing.removePieceNamed(target, 'piece-1')).toBeNull();
  // The removed piece was the selected one, so the selection is cleared with it.
  expect(target.selected()).toBeNull();
  expect(editing.removePieceNamed(target, 'piece-0')).toBe(editing.LAST_PIECE_REASON);
  expect(target.pieces()).toHaveLength(2);
  expect(steps).toEqual(['removed piece from the timeline']);
});
