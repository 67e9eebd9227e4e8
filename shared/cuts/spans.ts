import { inOrder, roundMs, type Span } from '../records/time.ts';
import { firstWhere } from './firstWhere.ts';
import { weakly } from './weakly.ts';

/** A stretch that stays, in seconds. */
export type KeptSegment = readonly [start: number, end: number];

/** The time under the spans, each stretch once and in order. Shared by all callers with the same list. */
export const mergeSpans = weakly((spans: readonly Span[]): readonly KeptSegment[] => {
  const merged: KeptSegment[] = [];
  let from = Number.NaN;
  let to = Number.NaN;
  const close = () => {
    if (to > from) merged.push([roundMs(from), roundMs(to)]);
  };
  for (const { start, end } of inOrder(spans)) {
    if (end <= start) continue;
    if (start <= to) to = Math.max(to, end);
    else {
      close();
      from = start;
      to = end;
    }
  }
  close();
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
    for (let i = firstWhere(gone, (span) => span[1] > start); from < end; i++) {
      const [goneFrom, goneTo] = gone[i] ?? [end, end];
      if (goneFrom > from) left.push([roundMs(from), roundMs(Math.min(goneFrom, end))]);
      if (goneFrom >= end) break;
      from = goneTo;
    }
  }
  return left;
}

/** How long the segments play; without a plan everything does. */
export const keptDuration = (segments: readonly KeptSegment[] | null, durationSec: number): number =>
  segments ? segments.reduce((sum, [start, end]) => sum + end - start, 0) : durationSec;
