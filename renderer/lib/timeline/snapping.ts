import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { PieceBlock } from '../pieces/pieces.ts';

const SNAP_PX = 10;
/** How far an edge snaps when no scale is known. */
export const DEFAULT_SNAP_SEC = 0.4;

/** The snap radius: the same pixels at any zoom. */
export const snapSecFor = (pxPerSec: number): number =>
  pxPerSec > 0 ? SNAP_PX / pxPerSec : DEFAULT_SNAP_SEC;

/** The nearest target within the radius, the earlier one of two equally near; else the time itself. */
export function snapSec(sec: number, targets: readonly number[], radiusSec: number): number {
  let best = sec;
  let nearest = radiusSec;
  let found = false;
  for (const target of targets) {
    const distance = Math.abs(target - sec);
    if (distance > nearest || (found && distance === nearest && target > best)) continue;
    best = target;
    nearest = distance;
    found = true;
  }
  return best;
}

/** Master times that a piece's dragged edge snaps to. */
export const snapTargets = (
  layout: readonly PieceBlock[],
  draggedId: string,
  playheadSec: number,
): number[] => [
  playheadSec,
  ...layout.flatMap(({ piece, at, durationSec }) => (piece.id === draggedId ? [] : [at, at + durationSec])),
];

/** Every start and end of the words, ascending; gathered once per list. */
export const wordEdges = memoizeWeak((words: readonly Span[]): readonly number[] =>
  words.flatMap(({ start, end }) => [start, end]).sort((a, b) => a - b),
);
