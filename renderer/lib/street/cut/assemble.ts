/*
 * Translates between an interview's own seconds and the seconds of the assembled cut. Segments are
 * what the user arranges; pieces are what remains of them once cut words are taken out, and
 * `assemble` makes the one from the other. The lookups work on finished pieces, while layout,
 * trimming and splitting work on the timeline and need the sources to know where the holes are.
 * The edits answer a timeline and leave the stored one to the caller.
 */
import { cutSpans } from '../../../../shared/cuts/cutHoles.ts';
import { roundMs, type Span } from '../../../../shared/records/time.ts';
import { blockAt, edgeSourceSec as pieceEdgeSec, spanAt } from '../../pieces/masterTime.ts';
import {
  assembleSpans,
  type PieceBlock,
  pieceLayout,
  type SourceOf,
  spansDuration,
  splitPiece,
  trimPiece,
} from '../../pieces/pieces.ts';
import type { StreetPiece, StreetSegment, StreetSource } from './records.ts';

type Timeline = readonly StreetSegment[];
type Sources = readonly StreetSource[];
type Pieces = readonly StreetPiece[];

export const sourceIn = (sources: Sources, id: string | undefined): StreetSource | undefined =>
  sources.find((source) => source.id === id);

/**
 * Gives the shared piece functions the limits and holes of a segment's interview. `assemble` reads
 * each piece's source without a check, so it relies on a null here yielding no spans.
 */
const streetSourceOf =
  (sources: Sources): SourceOf<StreetSegment> =>
  ({ sourceId }) => {
    const source = sourceIn(sources, sourceId);
    return source
      ? { minSec: 0, maxSec: source.durationSec, cuts: cutSpans(source.words, source.edits) }
      : null;
  };

/** Everything that plays, in play order. */
export const assemble = (timeline: Timeline, sources: Sources): StreetPiece[] =>
  assembleSpans(timeline, streetSourceOf(sources)).map(({ piece: { sourceId }, start, end, at }) => ({
    sourceId,
    path: sourceIn(sources, sourceId)!.path,
    start,
    end,
    at,
  }));

export const assembledDuration: (pieces: Pieces) => number = spansDuration;

/** Times outside the cut count as its nearest end; null only for an empty cut. */
export function masterToSource(
  pieces: Pieces,
  masterSec: number,
): { sourceId: string; sourceSec: number } | null {
  const found = spanAt(pieces, masterSec);
  return found && { sourceId: found.span.sourceId, sourceSec: found.sourceSec };
}

/** When an interview's second plays first, or null when it doesn't. */
export function sourceToMaster(pieces: Pieces, sourceId: string, sourceSec: number): number | null {
  // Both ends count, so a second on the border of two pieces belongs to the one that plays first.
  const piece = pieces.find(
    (one) => one.sourceId === sourceId && one.start <= sourceSec && sourceSec <= one.end,
  );
  // A piece of 10–14 s placed at 3 plays second 12 at 3 + 12 − 10 = 5.
  return piece ? roundMs(piece.at + sourceSec - piece.start) : null;
}

/** Wherever a stretch of an interview plays, in the cut's seconds. */
export const projectToMaster = (pieces: Pieces, sourceId: string, span: Span): Span[] =>
  pieces.flatMap((piece) => {
    // Clips the stretch to the piece and then shifts it. For a piece of 10–14 s placed at 3, the
    // stretch 12–20 is clipped to 12–14 and lands at 5–7. Stretches that only touch a piece give
    // nothing, and one shown twice gives two spans.
    const [from, to] = [Math.max(span.start, piece.start), Math.min(span.end, piece.end)];
    const shift = piece.at - piece.start;
    return piece.sourceId === sourceId && to > from ? { start: from + shift, end: to + shift } : [];
  });

export const segmentLayout = (timeline: Timeline, sources: Sources): PieceBlock<StreetSegment>[] =>
  pieceLayout(timeline, streetSourceOf(sources));

export const trimSegment = (
  timeline: Timeline,
  sources: Sources,
  segmentId: string,
  bounds: Partial<Span>,
): Timeline => trimPiece(timeline, streetSourceOf(sources), segmentId, bounds);

export const edgeSourceSec = (
  timeline: Timeline,
  sources: Sources,
  segmentId: string,
  edge: 'start' | 'end',
  masterSec: number,
): number | null => pieceEdgeSec(timeline, streetSourceOf(sources), segmentId, edge, masterSec);

/** The time is mapped inside the one segment that plays then: others may show the same seconds. */
export function splitSegmentPlayingAt(timeline: Timeline, sources: Sources, masterSec: number): Timeline {
  const block = blockAt(segmentLayout(timeline, sources), masterSec);
  // A time at or past the block's end splits nothing. The end is rounded to milliseconds so that
  // float residue can't let the very end through.
  if (!block || masterSec >= roundMs(block.at + block.durationSec)) return timeline;
  // Asking by segment id matters: `sourceToMaster` and its like search by interview, and would
  // confuse two segments that show the same seconds.
  const sourceSec = edgeSourceSec(timeline, sources, block.piece.id, 'start', masterSec);
  return sourceSec === null ? timeline : splitPiece(timeline, block.piece.id, sourceSec);
}
