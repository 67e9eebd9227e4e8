import { roundMs, type Span } from '../records/time.ts';

/** A stretch that stays, in seconds. */
export type KeptSegment = readonly [start: number, end: number];

const merged = new WeakMap<readonly Span[], readonly KeptSegment[]>();

/** The time under the spans, each stretch once and in order. Shared by all callers with the same list. */
export function mergeSpans(spans: readonly Span[]): readonly KeptSegment[] {
  let result = merged.get(spans);
  if (!result) {
    result = merge(spans);
    merged.set(spans, result);
  }
  return result;
}

function merge(spans: readonly Span[]): KeptSegment[] {
  const sorted = spans.filter((span) => span.end > span.start).sort((a, b) => a.start - b.start);
  const out: [number, number][] = [];
  for (const { start, end } of sorted) {
    const last = out.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else out.push([start, end]);
  }
  return out.map(([start, end]) => [roundMs(start), roundMs(end)]);
}

/** The place of the first item that the test holds for, in a list that turns from no to yes once. */
export function firstWhere<T>(items: readonly T[], test: (item: T) => boolean): number {
  let low = 0;
  let high = items.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (test(items[middle]!)) high = middle;
    else low = middle + 1;
  }
  return low;
}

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
