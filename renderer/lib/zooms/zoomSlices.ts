import { clamp } from '../../../shared/general/clamp.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { type PlacedSpan, spanAt } from '../pieces/masterTime.ts';

/** Less of a zoom than this is not drawn. */
const SLIVER = 0.001;

export const EASE_NAME: Readonly<Record<Zoom['ease'], string>> = { snap: 'Snap', smooth: 'Smooth' };

export const zoomLabel = ({ scale, ease }: Zoom): string => `${scale}× ${EASE_NAME[ease]}`;

/** One drawn part of a zoom; `start` and `end` are seconds of the dock's timeline. */
export interface ZoomSlice extends Span {
  zoom: Zoom;
  key: string;
  sourceStart: number;
  sourceEnd: number;
  /** Whether the zoom's edge is grabbed on this part. */
  holdsStart: boolean;
  holdsEnd: boolean;
}

/** A zoom across a cut is one slice for each stretch that plays. Without spans the timeline is the source. */
export function zoomSlices(zooms: readonly Zoom[], spans?: readonly PlacedSpan[]): ZoomSlice[] {
  return zooms.flatMap((zoom) => {
    const parts = [];
    for (const span of spans ?? [{ ...zoom, at: zoom.start }]) {
      const sourceStart = Math.max(zoom.start, span.start);
      const sourceEnd = Math.min(zoom.end, span.end);
      if (sourceEnd - sourceStart < SLIVER) continue;
      const shift = span.at - span.start;
      parts.push({ sourceStart, sourceEnd, start: sourceStart + shift, end: sourceEnd + shift });
    }
    const first = Math.min(...parts.map(({ sourceStart }) => sourceStart));
    const last = Math.max(...parts.map(({ sourceEnd }) => sourceEnd));
    // Keyed by the part's number, so that a zoom keeps the focus when it moves across a cut.
    return parts.map((part, i) => ({
      ...part,
      zoom,
      key: `${zoom.id}:${i}`,
      holdsStart: part.sourceStart === first,
      holdsEnd: part.sourceEnd === last,
    }));
  });
}

/** The source second that plays at a time of the dock's timeline. */
export function zoomSourceAt(spans: readonly PlacedSpan[] | undefined, sec: number): number {
  const span = spans && spanAt(spans, sec)?.span;
  return span ? span.start + clamp(sec - span.at, 0, span.end - span.start) : sec;
}

/** The source time of an edge that was dragged so far from where it is drawn, which a cut may hide it behind. */
export const edgeDragSec = (slice: ZoomSlice, edge: 'start' | 'end', travelSec: number): number =>
  travelSec === 0 ? slice.zoom[edge] : (edge === 'start' ? slice.sourceStart : slice.sourceEnd) + travelSec;
