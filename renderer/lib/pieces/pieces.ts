import { type KeptSegment, subtractSpans } from '../../../shared/cuts/spans.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';

/** The shortest piece that a split or a trim leaves. */
const MIN_PIECE_SEC = 0.5;
const SHORT_BY_ROUNDING = 1e-6;

/** What a piece may use of its source. */
export interface PieceSource {
  minSec: number;
  maxSec: number;
  /** Source seconds that don't play. */
  cuts: readonly Span[];
}

/** Null leaves the piece out of every layout. */
export type SourceOf<P extends Piece = Piece> = (piece: P) => PieceSource | null;

/** A piece placed in master time, with the length that its cuts leave. */
export interface PieceBlock<P extends Piece = Piece> {
  piece: P;
  at: number;
  durationSec: number;
}

/** A stretch of source time that plays from master time `at` on. */
export interface MasterSpan<P extends Piece = Piece> extends Span {
  piece: P;
  at: number;
}

let lastPieceNumber = 0;
/** Ids are unique until the page reloads. */
export const newPieceId = (): string => `seg-${++lastPieceNumber}`;

export function splitPiece<P extends Piece>(
  pieces: readonly P[],
  id: string,
  atSourceSec: number,
): readonly P[] {
  const at = roundMs(atSourceSec);
  const index = pieces.findIndex((piece) => piece.id === id);
  const piece = pieces[index];
  if (!piece || !splitFits(piece, at)) return pieces;
  return pieces.toSpliced(index, 1, { ...piece, end: at }, { ...piece, id: newPieceId(), start: at });
}

/** Whether the piece keeps its shortest length when this edge moves there. */
export const edgeFits = (piece: Span, edge: 'start' | 'end', at: number): boolean =>
  (edge === 'start' ? piece.end - at : at - piece.start) >= MIN_PIECE_SEC - SHORT_BY_ROUNDING;

/** Whether both parts of the piece keep the shortest length. */
export const splitFits = (piece: Span, at: number): boolean =>
  edgeFits(piece, 'end', at) && edgeFits(piece, 'start', at);

/** Moves one or both edges of a piece as far as its source and its shortest length allow. */
export function trimPiece<P extends Piece>(
  pieces: readonly P[],
  sourceOf: SourceOf<P>,
  id: string,
  bounds: Partial<Span>,
): readonly P[] {
  const index = pieces.findIndex((piece) => piece.id === id);
  const piece = pieces[index];
  const source = piece && sourceOf(piece);
  if (!source) return pieces;
  let { start, end } = piece;
  if (bounds.end !== undefined) {
    const placed = placeEdge(bounds.end, start + MIN_PIECE_SEC, source.maxSec, end);
    if (placed === null) return pieces;
    // Rounded past the source's end, the clip would no longer count as covered by its transcript.
    end = Math.min(placed, source.maxSec);
  }
  if (bounds.start !== undefined) {
    const placed = placeEdge(bounds.start, source.minSec, end - MIN_PIECE_SEC, start);
    if (placed === null) return pieces;
    start = Math.max(placed, source.minSec);
  }
  if (start === piece.start && end === piece.end) return pieces;
  return pieces.with(index, { ...piece, start, end });
}

/** Null when the limits leave no room, or would push the edge against the way it is dragged. */
function placeEdge(want: number, low: number, high: number, from: number): number | null {
  if (low > high) return null;
  const clamped = clamp(want, low, high);
  // An edge that can't move stays exact: rounding it would count as a change.
  const at = clamped === from ? from : roundMs(clamped);
  return (want > from && at < from) || (want < from && at > from) ? null : at;
}

/** Moves a piece so that it stands at `toIndex` of the new list. */
export function movePiece<P extends Piece>(pieces: readonly P[], id: string, toIndex: number): readonly P[] {
  const index = pieces.findIndex((piece) => piece.id === id);
  const piece = pieces[index];
  const target = clamp(Math.trunc(toIndex), 0, pieces.length - 1);
  return !piece || target === index ? pieces : pieces.toSpliced(index, 1).toSpliced(target, 0, piece);
}

/** The last piece is never removed. */
export function removePiece<P extends Piece>(pieces: readonly P[], id: string): readonly P[] {
  const rest = pieces.filter((piece) => piece.id !== id);
  return rest.length === 0 || rest.length === pieces.length ? pieces : rest;
}

/** What plays of a piece, in source seconds. */
export const keptParts = (piece: Span, source: PieceSource): readonly KeptSegment[] =>
  subtractSpans([[piece.start, piece.end]], source.cuts);

/** The pieces one after another in master time, without those that are cut away whole. */
export function pieceLayout<P extends Piece>(pieces: readonly P[], sourceOf: SourceOf<P>): PieceBlock<P>[] {
  const blocks: PieceBlock<P>[] = [];
  let at = 0;
  for (const piece of pieces) {
    const source = sourceOf(piece);
    const parts = source ? keptParts(piece, source) : [];
    const durationSec = roundMs(parts.reduce((sum, [start, end]) => sum + end - start, 0));
    if (durationSec <= 0) continue;
    blocks.push({ piece, at: roundMs(at), durationSec });
    at += durationSec;
  }
  return blocks;
}

/** Everything that plays, in play order: the map between master time and source time. */
export function assembleSpans<P extends Piece>(pieces: readonly P[], sourceOf: SourceOf<P>): MasterSpan<P>[] {
  const spans: MasterSpan<P>[] = [];
  let at = 0;
  for (const piece of pieces) {
    const source = sourceOf(piece);
    if (!source) continue;
    for (const [start, end] of keptParts(piece, source)) {
      if (end <= start) continue;
      spans.push({ piece, start, end, at: roundMs(at) });
      at += end - start;
    }
  }
  return spans;
}

/** The finished length. */
export const spansDuration = (spans: readonly Span[]): number =>
  roundMs(spans.reduce((sum, span) => sum + span.end - span.start, 0));
