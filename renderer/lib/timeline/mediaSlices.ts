import type { PlacedSpan } from '../pieces/masterTime.ts';
import { type TimelineScale, timeToPx } from './viewWindow.ts';

/** A stretch of a track that shows a source from `fromSec` on. */
export interface MediaSlice {
  leftPx: number;
  widthPx: number;
  fromSec: number;
}

const UNSEEN_PX = 0.5;

/** The visible part of each span. Spans whose holes are too small to see share a slice: hundreds are slow to paint. */
export function mediaSlices(
  spans: readonly PlacedSpan[],
  scale: TimelineScale,
  widthPx: number,
): MediaSlice[] {
  const slices: MediaSlice[] = [];
  for (const { at, start, end } of spans) {
    const left = timeToPx(at, scale);
    const from = Math.max(0, left);
    const to = Math.min(widthPx, left + (end - start) * scale.pxPerSec);
    if (to <= from) continue;
    const fromSec = start + (from - left) / scale.pxPerSec;
    const last = slices.at(-1);
    const goesOn =
      last &&
      Math.abs(last.leftPx + last.widthPx - from) < UNSEEN_PX &&
      Math.abs(last.leftPx + (fromSec - last.fromSec) * scale.pxPerSec - from) < UNSEEN_PX;
    if (goesOn) last.widthPx = to - last.leftPx;
    else slices.push({ leftPx: from, widthPx: to - from, fromSec });
  }
  return slices;
}

/** The source time that each slice shows. */
export const sliceWindows = (slices: readonly MediaSlice[], pxPerSec: number) =>
  slices.map(({ fromSec, widthPx }) => ({ fromSec, toSec: fromSec + widthPx / pxPerSec }));
