import type { PlacedSpan } from '../pieces/masterTime.ts';
import { timeToPx, type WindowScale } from './viewWindow.ts';

/** A stretch of a track that shows a source from `fromSec` on. */
export interface MediaSlice {
  leftPx: number;
  widthPx: number;
  fromSec: number;
}

/** The visible part of each span. */
export function mediaSlices(spans: readonly PlacedSpan[], scale: WindowScale, widthPx: number): MediaSlice[] {
  const slices: MediaSlice[] = [];
  for (const { at, start, end } of spans) {
    const left = timeToPx(at, scale);
    const from = Math.max(0, left);
    const to = Math.min(widthPx, left + (end - start) * scale.pxPerSec);
    if (to > from)
      slices.push({ leftPx: from, widthPx: to - from, fromSec: start + (from - left) / scale.pxPerSec });
  }
  return slices;
}

/** The source time that each slice shows. */
export const sliceWindows = (slices: readonly MediaSlice[], pxPerSec: number) =>
  slices.map(({ fromSec, widthPx }) => ({ fromSec, toSec: fromSec + widthPx / pxPerSec }));
