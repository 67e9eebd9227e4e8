import { dropIndexAt } from '../../pieces/masterTime.ts';
import { segmentLayout } from '../cut/assemble.ts';
import type { StreetSegment, StreetSource } from '../cut/records.ts';

/** The place in the cut's list for a segment dropped at a time. Segments that are wholly cut count, though not drawn. */
export function dropIndexIn(
  timeline: readonly StreetSegment[],
  sources: readonly StreetSource[],
  segmentId: string,
  masterSec: number,
): number {
  const from = timeline.findIndex(({ id }) => id === segmentId);
  const others = timeline.filter(({ id }) => id !== segmentId);
  const blocks = segmentLayout(others, sources);
  const lengths = blocks.map(({ durationSec }) => durationSec);
  const gap = dropIndexAt(lengths, masterSec);
  const [before, after] = [blocks[gap - 1], blocks[gap]];
  const first = before ? others.indexOf(before.piece) + 1 : 0;
  const last = after ? others.indexOf(after.piece) : others.length;
  // Dropped in its own gap it stays where it is: a move past undrawn segments would be an undo step that shows nothing.
  return from >= first && from <= last ? from : last;
}
