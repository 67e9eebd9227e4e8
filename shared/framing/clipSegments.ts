import type { Span } from '../records/time.ts';

/** A segment shorter than this is left out: it would only flash up. */
const MIN_SEGMENT_SEC = 0.05;
const TOUCH_SEC = 1e-6;

/**
 * Segments moved by an offset and cut to 0 … `endSec`, each with its new span. A segment left out between others
 * gives its time to a neighbour: a hole in the framing would show the whole source for a frame or two.
 */
export function clipSegments<T extends Span>(
  segments: readonly T[],
  offsetSec: number,
  endSec: number,
): { segment: T; span: Span }[] {
  const kept: { segment: T; span: Span }[] = [];
  let orphan: Span | null = null;
  for (const segment of segments) {
    const span = {
      start: Math.max(0, segment.start + offsetSec),
      end: Math.min(endSec, segment.end + offsetSec),
    };
    if (span.end <= span.start) continue;
    const last = kept.at(-1)?.span;
    if (span.end - span.start < MIN_SEGMENT_SEC - TOUCH_SEC) {
      if (last && Math.abs(span.start - last.end) < TOUCH_SEC) last.end = span.end;
      else if (orphan && Math.abs(span.start - orphan.end) < TOUCH_SEC) orphan.end = span.end;
      else orphan = span;
      continue;
    }
    if (orphan && Math.abs(span.start - orphan.end) < TOUCH_SEC) span.start = orphan.start;
    orphan = null;
    kept.push({ segment, span });
  }
  return kept;
}
