/*
 * Turns drags and key presses on the edges of cuts and of the trim into edits of the multicam
 * store, and adapts its word edits to the shared cut target. A gesture arms a guard on the undo
 * history at the press, opens one undo step with its first effective move and closes it with
 * end(). Moves in between write straight to the store, so the caller has to finish with end().
 */
import { moveBoundary, nextBoundaryId } from '../../lib/multicam/mix/moveBoundary.ts';
import { applyOverrides } from '../../lib/multicam/mix/overrides.ts';
import { clampTrimEdge, type TrimEdge } from '../../lib/multicam/mix/trim.ts';
import { armGesture, endGesture, stepOnce } from '../../lib/stage/gestureGuard.ts';
import type { CutTarget } from '../../lib/timeline/cutTarget.ts';
import { UNDO_LABEL } from '../../lib/undo/undoLabels.ts';
import type { MulticamState } from './multicamState.ts';
import { useMulticam } from './useMulticam.ts';

const store = useMulticam.getState;

/** One drag or key press on an edge. The store follows every move; all of them together are one undo step. */
export interface EdgeGesture {
  /** A move that isn't allowed leaves the edge where it was. */
  moveTo(masterSec: number): void;
  /** Back to how it was at the press. */
  revert(): void;
  end(): void;
}

function oneStep(label: string) {
  const guard = armGesture(store().history);
  return {
    guard,
    open: () => stepOnce(guard, () => store().beginMixEdit(label)),
    end: () => endGesture(guard, (before) => before && store().cancelMixEdit(before)),
  };
}

export function startCutMove(boundaryAt: number): EdgeGesture {
  const { guard, open, end } = oneStep(UNDO_LABEL.cameraBoundary);
  const spanId = nextBoundaryId();

  function moveTo(to: number): void {
    const { analysis, overrides, setBoundary } = store();
    if (!analysis) return;
    // The gesture's own span is left out, so each move is worked out from the cut without this
    // drag and not from the last move.
    const others = overrides.filter(({ id }) => id !== spanId);
    const applied = applyOverrides(analysis.shots, others);
    const move = moveBoundary({ auto: analysis.shots, applied, boundaryAt, to, spanId });
    // Before the first real move, an empty span would open an undo step for nothing. Once the
    // gesture has begun it must go through, because it takes the edge back to its start.
    if ('refused' in move || (move.span.switches.length === 0 && !guard.began)) return;
    open();
    setBoundary(move.span);
  }

  return { moveTo, revert: () => moveTo(boundaryAt), end };
}

export function startTrimMove(edge: TrimEdge): EdgeGesture {
  const { guard, open, end } = oneStep(UNDO_LABEL.cameraTrim);
  // Taken once at the press: moves are clamped against these edges, and revert puts them back.
  const { analysis, trimStart, trimEnd, setTrim } = store();
  return {
    moveTo(masterSec) {
      const trim = clampTrimEdge(edge, masterSec, trimStart, trimEnd, analysis?.masterSpan.end ?? 0);
      if (!trim) return;
      open();
      setTrim(trim.start, trim.end);
    },
    revert: () => guard.began && setTrim(trimStart, trimEnd),
    end,
  };
}

export const MC_CUT_TARGET: CutTarget<MulticamState['wordHistory']> = {
  edits: () => store().wordEdits,
  write: (next) => store().writeWordEdits(next),
  begin: (label) => store().beginMcWordsEdit(label),
  cancel: (mark) => store().cancelMcWordsEdit(mark),
};
