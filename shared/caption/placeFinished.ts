import { firstWhere } from '../cuts/firstWhere.ts';
import { inSourceOrder } from '../cuts/inSourceOrder.ts';
import { roundMs, type Span } from '../records/time.ts';

/** A kept stretch of a piece: source time `start` to `end` plays at `at` of the finished timeline. */
export interface FinishedSpan extends Span {
  /** The same record for all spans of one piece. */
  piece: Span;
  at: number;
}

interface PlacedWord<W> extends Span {
  word: W;
}

type Spans = readonly FinishedSpan[];

/** Whether a source time of the window doesn't play. `spans` are sorted by source time. */
function inCut(spans: Spans, lo: number, hi: number, t: number): boolean {
  const at = firstWhere(spans, (span) => span.end >= t);
  const span = spans[at];
  if (!span) return (spans.at(-1)?.end ?? lo) < hi;
  const before = spans[at - 1]?.end ?? lo;
  const after = spans[at + 1]?.start ?? hi;
  return t < span.start || (t === span.start && span.start > before) || (t === span.end && after > span.end);
}

/** Where a source time plays; one in a cut plays where the cut joins. */
function remapAt(spans: Spans, t: number): number {
  const span = spans[firstWhere(spans, ({ end }) => end >= t)];
  if (span) return span.at + Math.max(0, t - span.start);
  const last = spans.at(-1);
  return last ? last.at + last.end - last.start : 0;
}

const byPiece = (spans: Spans): FinishedSpan[][] => {
  const groups: FinishedSpan[][] = [];
  for (const span of spans) {
    const group = groups.at(-1);
    if (group?.[0]?.piece === span.piece) group.push(span);
    else groups.push([span]);
  }
  return groups;
};

/** Words, sorted by start, at the times at which they are heard on the finished timeline; cut ones are left out. */
export function placeFinished<W extends Span>(spans: Spans, words: readonly W[]): PlacedWord<W>[] {
  const groups = byPiece(spans);
  const pieces = groups.map((group) => group[0]!.piece);
  const lo = Math.min(...pieces.map(({ start }) => start));
  const hi = Math.max(...pieces.map(({ end }) => end));
  const heard = words
    .slice(
      0,
      firstWhere(words, (word) => word.start >= hi),
    )
    .filter((word) => word.end > lo)
    .map((word) => ({ word, start: Math.max(lo, word.start), end: Math.min(hi, word.end) }));

  const place = (run: Spans, from: number, to: number, inside: (middle: number) => boolean) =>
    heard
      .filter(({ start, end }) => inside((start + end) / 2) && !inCut(run, from, to, (start + end) / 2))
      .map(({ word, start, end }) => ({
        word,
        start: roundMs(remapAt(run, start)),
        end: roundMs(remapAt(run, end)),
      }));

  if (inSourceOrder(pieces)) return place(spans, lo, hi, () => true);
  return groups.flatMap((run, i) => {
    const { start, end } = pieces[i]!;
    return place(run, start, end, (middle) => middle >= start && middle < end);
  });
}
