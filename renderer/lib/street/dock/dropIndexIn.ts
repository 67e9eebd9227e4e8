import { dropIndexAt } from '../../pieces/masterTime.ts';
import { moveBlock } from '../../pieces/pieceDraft.ts';
import { segmentLayout } from '../cut/assemble.ts';
import type { StreetSegment, StreetSource } from '../cut/records.ts';

type Timeline = readonly StreetSegment[];
type Sources = readonly StreetSource[];

/** A segment's index in the cut's list when its block takes a place among the blocks. Wholly cut segments have none. */
export const listIndexFor = (
  timeline: Timeline,
  sources: Sources,
  segmentId: string,
  place: number,
): number =>
  moveBlock(timeline, segmentLayout(timeline, sources), segmentId, place).findIndex(
    ({ id }) => id === segmentId,
  );

/** The index in the cut's list for a segment that is dropped at a time. */
export function dropIndexIn(
  timeline: Timeline,
  sources: Sources,
  segmentId: string,
  masterSec: number,
): number {
  const others = segmentLayout(timeline, sources).filter(({ piece }) => piece.id !== segmentId);
  const lengths = others.map(({ durationSec }) => durationSec);
  return listIndexFor(timeline, sources, segmentId, dropIndexAt(lengths, masterSec));
}
