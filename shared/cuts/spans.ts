import { memoizeWeak } from '../general/memoizeWeak.ts';
import { inOrder, roundMs, type Span } from '../records/time.ts';
import { firstWhere } from './firstWhere.ts';
import { inSourceOrder } from './inSourceOrder.ts';

/** A stretch that stays, in seconds. */
export type KeptSegment = readonly [start: number, end: number];

/** The time under the spans, each stretch once and in order. Shared by all callers with the same list. */
export const mergeSpans = memoizeWeak((spans: readonly Span[]): readonly KeptSegment[] => {
  // Cuts come in order nearly always: thousands of them are not worth sorting again at each edit.
  const sorted = inSourceOrder(spans) ? spans : inOrder(spans);
  const merged: KeptSegment[] = [];
  for (let i = 0; i < sorted.length; ) {
    let { start, end } = sorted[i++]!;
    if (end <= start) continue;
    while (i < sorted.length && sorted[i]!.start <= end) end = Math.max(end, sorted[i++]!.end);
    merged.push([roundMs(start), roundMs(end)]);
  }
  return merged;
});

/** What is left of the segments without the spans; the same list when there is nothing to take out. */
export function subtractSpans(
  segments: readonly KeptSegment[],
  spans: readonly Span[],
): readonly KeptSegment[] {
  const gone = mergeSpans(spans);
  if (gone.length === 0) return segments;
  const left: KeptSegment[] = [];
  for (const [start, end] of segments) {
    let from = start;
    for (let i = firstWhere(gone, (span) => span[1] > start); i < gone.length; i++) {
      const span = gone[i]!;
      if (span[0] >= end) break;
      if (span[0] > from) left.push([roundMs(from), span[0]]);
      from = span[1];
    }
    if (from < end) left.push([roundMs(from), roundMs(end)]);
  }
  return left;
}

/** How long the segments play; without a plan everything does. */
export const keptDuration = (segments: readonly KeptSegment[] | null, durationSec: number): number =>
  segments ? segments.reduce((sum, [start, end]) => sum + end - start, 0) : durationSec;

/** From the earliest start to the latest end. */
export const hullOf = (spans: readonly Span[]): Span => ({
  start: Math.min(...spans.map(({ start }) => start)),
  end: Math.max(...spans.map(({ end }) => end)),
});
