import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { memoizeWeak } from '../../../shared/general/memoizeWeak.ts';
import type { Piece } from '../../../shared/records/pieces.ts';
import { roundMs, type Span } from '../../../shared/records/time.ts';
import { keptParts, type MasterSpan, type PieceBlock, pieceLayout, type SourceOf } from './pieces.ts';

/** The index of the last item that starts at or before the time, −1 before the first. */
const placeAt = (items: readonly { at: number }[], masterSec: number): number =>
  firstWhere(items, (item) => item.at > masterSec) - 1;

/** The block that plays at a master time; the end of the timeline belongs to the last one. */
export function blockAt<P extends Piece>(
  layout: readonly PieceBlock<P>[],
  masterSec: number,
): PieceBlock<P> | null {
  const index = placeAt(layout, masterSec);
  const block = layout[index];
  const isPast = block && index === layout.length - 1 && masterSec > roundMs(block.at + block.durationSec);
  return block && !isPast ? block : null;
}

/** A stretch of source time and the master second at which it begins to play. */
export type PlacedSpan = Span & { at: number };

interface SpanPosition<S extends PlacedSpan = MasterSpan> {
  span: S;
  sourceSec: number;
}

/** What plays at a master time; times outside the timeline count as its nearest end. */
export function spanAt<S extends PlacedSpan>(spans: readonly S[], masterSec: number): SpanPosition<S> | null {
  const span = spans[Math.max(0, placeAt(spans, masterSec))];
  if (!span) return null;
  const into = clamp(masterSec - span.at, 0, span.end - span.start);
  return { span, sourceSec: roundMs(span.start + into) };
}

/** When a source second plays first, or null when it doesn't. */
export function firstMasterAt<P extends Piece>(
  spans: readonly MasterSpan<P>[],
  sourceSec: number,
  match: (span: MasterSpan<P>) => boolean = () => true,
): number | null {
  const span = spans.find((span) => span.start <= sourceSec && sourceSec <= span.end && match(span));
  return span ? roundMs(span.at + sourceSec - span.start) : null;
}

type Run = readonly [first: number, end: number];

const runsOf = memoizeWeak((spans: readonly MasterSpan[]) => {
  const runs = new Map<string, Run>();
  for (const [i, { piece }] of spans.entries()) runs.set(piece.id, [runs.get(piece.id)?.[0] ?? i, i + 1]);
  return runs;
});

/** The index range of each piece's spans. Computed once per list, since the player needs it on every frame. */
export const pieceRun = (spans: readonly MasterSpan[], pieceId: string): Run | null =>
  runsOf(spans).get(pieceId) ?? null;

export function pieceSpans<P extends Piece>(
  spans: readonly MasterSpan<P>[],
  pieceId: string,
): readonly MasterSpan<P>[] {
  const run = pieceRun(spans, pieceId);
  return run ? spans.slice(...run) : [];
}

/** The source second that an edge lands on when it is dragged to a master time; null when the piece doesn't play. */
export function edgeSourceSec<P extends Piece>(
  pieces: readonly P[],
  sourceOf: SourceOf<P>,
  id: string,
  edge: 'start' | 'end',
  masterSec: number,
): number | null {
  const block = pieceLayout(pieces, sourceOf).find(({ piece }) => piece.id === id);
  const source = block && sourceOf(block.piece);
  if (!source) return null;
  const parts = keptParts(block.piece, source);
  const local = masterSec - block.at;
  const lastEnd = parts.at(-1)![1];
  if (local < 0) return roundMs(parts[0]![0] + local);
  if (local > block.durationSec) return roundMs(lastEnd + local - block.durationSec);
  let before = 0;
  for (const [start, end] of parts) {
    const until = before + end - start;
    if (edge === 'end' && Math.abs(local - until) < 1e-6) return roundMs(end);
    if (local < until - 1e-6) return roundMs(start + Math.max(0, local - before));
    before = until;
  }
  return roundMs(lastEnd);
}

export interface PlacedWord<P extends Piece, W extends Span> {
  span: MasterSpan<P>;
  word: W;
  /** Takes the word's times to master time. */
  shift: number;
}

const TOUCH = 1e-6;

/** The words that play whole, in play order; `wordsOf` gives them sorted by start. */
export function placeWords<P extends Piece, W extends Span>(
  spans: readonly MasterSpan<P>[],
  wordsOf: (piece: P) => readonly W[],
): PlacedWord<P, W>[] {
  const placed: PlacedWord<P, W>[] = [];
  for (const span of spans) {
    const words = wordsOf(span.piece);
    const shift = span.at - span.start;
    for (let i = firstWhere(words, (word) => word.start >= span.start - TOUCH); i < words.length; i++) {
      const word = words[i]!;
      if (word.start > span.end + TOUCH) break;
      if (word.end <= span.end + TOUCH) placed.push({ span, word, shift });
    }
  }
  return placed;
}

/** Spans this close join without a seek. The small extra absorbs floating-point error. */
export const SEAM_SEC = 0.001 + 1e-9;

/** Where a hole closes inside a piece, in master time. */
export function seamTimes(spans: readonly MasterSpan[], hole: Span): number[] {
  const times: number[] = [];
  for (const [first, end] of runsOf(spans).values()) {
    const next = firstWhere(spans, ({ start }) => hole.end <= start + SEAM_SEC, first + 1, end);
    if (next < end && hole.start >= spans[next - 1]!.end - SEAM_SEC) times.push(spans[next]!.at);
  }
  return times;
}

/** The index that a block dragged to `x` would take among the other blocks of its row. */
export function dropIndexAt(widths: readonly number[], x: number): number {
  let left = 0;
  const index = widths.findIndex((width) => {
    const isBefore = x < left + width / 2;
    left += width;
    return isBefore;
  });
  return index < 0 ? widths.length : index;
}
