/*
 * Runs the trim and reorder drags as a pointer would, without a page: a drag is begun once, then
 * fed pointer times in master seconds. Each drag remembers its last step, so the order of calls
 * within a test matters. Several checks compare by identity, because an unchanged result must be
 * the same record.
 */
import { expect, it } from 'vitest';
import type { Span } from '../../../shared/records/time.ts';
import { beginEdgeDrag, type Edge, edgeReleaseSec } from './edgeDrag.ts';
import { beginReorder, isReorder, rippleShift } from './pieceDraft.ts';
import { pieceLayout } from './pieces.ts';

/**
 * On the timeline "a" fills 0–4 and "b" 4–10.
 */
const PIECES = [
  { id: 'a', start: 2, end: 6 },
  { id: 'b', start: 10, end: 16 },
];
const sourceWith =
  (cuts: Span[] = []) =>
  () => ({ minSec: 0, maxSec: 20, cuts });
/**
 * At 100 px per second a pixel is 0.01 s. No grab point is passed, so the pointer counts as
 * exactly on the edge.
 */
const dragOf = (id: string, edge: Edge, { playheadSec = 3, cuts = [] as Span[] } = {}) =>
  beginEdgeDrag(PIECES, sourceWith(cuts), id, edge, { playheadSec, pxPerSec: 100 })!;

it('lets a block pass its neighbour at the neighbour’s middle, also past pieces that play nothing', () => {
  const pieces = [PIECES[0]!, { id: 'cut', start: 7, end: 8 }, PIECES[1]!];
  // Grabbed 1 s into "a", whose only other block is 6 s wide with its middle at 3: the order flips
  // once the pointer reaches 3 + 1 = 4.
  const orderAt = beginReorder(pieces, sourceWith([{ start: 7, end: 8 }]), 'a', 1)!;
  expect(orderAt(3.9)).toBe(pieces);
  expect(orderAt(4).map(({ id }) => id)).toEqual(['cut', 'b', 'a']);
  expect(orderAt(9)).toBe(orderAt(4));
  expect(isReorder(pieces, { pieces: orderAt(4), shift: null })).toBe(true);
  expect(orderAt(1)).toBe(pieces);
});

// The parked playhead at 3.96 is within 0.041 s of the edge at 4, so it is no snap target. In the
// cut case "b" keeps 10–11 and 13–16; 1.5 s into it is 13 + 0.5 = 13.5.
it.each<[string, Parameters<typeof dragOf>, number, boolean, number]>([
  ['snaps to the playhead', ['a', 'end'], 3.09, true, 5],
  ['follows exactly with Shift', ['a', 'end'], 3.09, false, 5.09],
  ['is not held by the playhead that a trim parked', ['a', 'end', { playheadSec: 3.96 }], 3.9, true, 5.9],
  ['stops at the shortest piece', ['a', 'end'], -5, true, 2.5],
  ['stops at the source’s end', ['b', 'end'], 99, true, 20],
  ['jumps over a cut', ['b', 'start', { cuts: [{ start: 11, end: 13 }] }], 5.5, true, 13.5],
  ['stays within half a pixel', ['a', 'end'], 4.004, true, 6],
])('a dragged edge %s', (_, drag, pointerSec, snap, frameSec) => {
  expect(dragOf(...drag).step(pointerSec, snap).frameSec).toBe(frameSec);
});

it('keeps everything behind a dragged start in place, and repeats no step', () => {
  const drag = dragOf('a', 'start');
  const step = drag.step(1, true);
  // The trim takes 1 s off "a", which alone would pull "b" to 3; the shift of 1 puts it back at 4.
  const blocks = rippleShift(pieceLayout(step.draft.pieces, sourceWith()), step.draft.shift);
  expect(blocks.map(({ at, durationSec }) => [at, durationSec])).toEqual([
    [1, 3],
    [4, 6],
  ]);
  expect(drag.step(1.0001, true)).toBe(step);
  expect(isReorder(PIECES, step.draft)).toBe(false);
  expect(drag.step(0, true).draft.pieces).toBe(PIECES);
  // Release times come from the pieces without the shift: "b" now fills 3–9, and its end parks
  // 0.04 s earlier.
  expect(
    (['start', 'end'] as const).map((edge) => edgeReleaseSec(step.draft.pieces, sourceWith(), 'b', edge)),
  ).toEqual([3, 8.96]);
});

it('creeps outward by 240 px a second until the source ends, and keeps what it crept', () => {
  const drag = dragOf('b', 'end');
  // Half a second creeps 120 px, or 1.2 s: 16 + 1.2 = 17.2. The next step adds the same 1.2 to its
  // own pointer time.
  expect(drag.hold(10, 500)?.frameSec).toBe(17.2);
  expect(drag.step(9, false).frameSec).toBe(16.2);
  // 9 s would creep 21.6 s, but only 2.8 s of source are left.
  expect(drag.hold(10, 9000)?.frameSec).toBe(20);
  expect(drag.hold(10, 50)).toBeNull();
});
