import type { Shot } from '../../../../shared/records/multicam.ts';
import { EPS, holdCamera, type OverrideSpan } from './overrides.ts';

/** The shortest shot that a moved cut may leave on either side. */
const MIN_SHOT_SEC = 0.5;
/** One press of an arrow key on a cut. */
export const BOUNDARY_NUDGE_SEC = 0.1;

/** The cut between shot `index` and the next, with the cameras on both sides. */
export interface CutBoundary {
  index: number;
  at: number;
  before: number;
  after: number;
}

export const cutBoundaries = (shots: readonly Shot[]): CutBoundary[] =>
  shots.slice(0, -1).map((shot, index) => ({
    index,
    at: shot.end,
    before: shot.camera,
    after: shots[index + 1]!.camera,
  }));

let boundarySeq = 0;
/** Names the span of one drag or key press on a cut. */
export const nextBoundaryId = (): string => `cut-${++boundarySeq}`;

interface BoundaryMove {
  auto: readonly Shot[];
  /** The shots with every span but this move's own. */
  applied: readonly Shot[];
  boundaryAt: number;
  to: number;
  minShotSec?: number;
  spanId: string;
}

type Refusal = 'no-boundary' | 'out-of-range' | 'crosses-previous' | 'crosses-next' | 'too-short';

/** The span that moves a cut; it has no switches when the cut is back where it was. */
export function moveBoundary(move: BoundaryMove): { span: OverrideSpan } | { refused: Refusal } {
  const { auto, applied, boundaryAt, to, minShotSec = MIN_SHOT_SEC, spanId } = move;
  const index = applied.findIndex((shot) => Math.abs(shot.end - boundaryAt) <= EPS);
  const [before, after] = [applied[index], applied[index + 1]];
  if (!before || !after) return { refused: 'no-boundary' };
  if (to < applied[0]!.start - EPS || to > applied.at(-1)!.end + EPS) return { refused: 'out-of-range' };
  if (to <= before.start + EPS) return { refused: 'crosses-previous' };
  if (to >= after.end - EPS) return { refused: 'crosses-next' };
  // Before the length test: a cut beside a shot that is short already must still be able to go back.
  if (Math.abs(to - boundaryAt) <= EPS)
    return { span: { id: spanId, start: boundaryAt, end: boundaryAt, switches: [] } };
  if (Math.min(to - before.start, after.end - to) < minShotSec - EPS) return { refused: 'too-short' };
  const stretch = { start: Math.min(to, boundaryAt), end: Math.max(to, boundaryAt) };
  return { span: holdCamera(auto, spanId, stretch, (to < boundaryAt ? after : before).camera) };
}
