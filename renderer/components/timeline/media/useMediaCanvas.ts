import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import type { TrackCanvas } from '../../../lib/timeline/media/paintMedia.ts';
import { timelineMedia } from '../../../lib/timeline/media/timelineMedia.ts';
import type { MediaSlice } from '../../../lib/timeline/mediaSlices.ts';
import type { TimelineScale } from '../../../lib/timeline/viewWindow.ts';
import { useCanvasEnv, useCanvasResize } from '../../controls/useCanvas.ts';
import { useDock } from '../dockContext.ts';

export interface MediaProps {
  path: string;
  /** What shows the file. With another holder the cache looks whether a new video has come under the name. */
  holder?: string;
  /** The file's length. */
  durationSec: number;
  /** Where the file's time is not the dock's. */
  scale?: TimelineScale;
  /** Only these stretches are drawn; without them, the whole row. */
  slices?: readonly MediaSlice[];
}

/** Everything in CSS pixels. */
interface MediaView {
  height: number;
  pxPerSec: number;
  slices: readonly MediaSlice[];
  /** The element's text colour. */
  ink: string;
}

/**
 * A canvas that shows a file of the media cache. `prepare` runs whenever anything may have changed and asks the cache
 * for what it needs; the painter that it returns runs only when the picture would really differ.
 */
export function useMediaCanvas(
  { path, holder, durationSec, slices, scale }: MediaProps,
  prepare: (view: MediaView) => (canvas: TrackCanvas) => void,
): RefObject<HTMLCanvasElement | null> {
  const dock = useDock();
  const { pxPerSec, offsetSec } = scale ?? dock.scale;
  const canvas = useRef<HTMLCanvasElement>(null);
  const box = useRef({ w: 0, h: 0 }).current;
  const ink = useRef('');
  const painted = useRef<readonly unknown[]>([]);

  function drawNow(): void {
    const element = canvas.current;
    const context = element?.getContext('2d');
    if (!element || !context) return;
    const ratio = window.devicePixelRatio || 1;
    const shown = slices ?? [{ leftPx: 0, widthPx: box.w, fromSec: offsetSec }];
    const hasRoom = box.w > 0 && box.h > 0 && durationSec > 0 && pxPerSec > 0;
    const paint = hasRoom ? prepare({ height: box.h, pxPerSec, slices: shown, ink: ink.current }) : null;

    const loads = timelineMedia.generation(path);
    const signature = [
      box.w,
      box.h,
      ratio,
      pxPerSec,
      offsetSec,
      path,
      durationSec,
      slices,
      ink.current,
      loads,
    ];
    if (signature.every((part, i) => part === painted.current[i])) return;
    painted.current = signature;
    const [width, height] = [box.w, box.h].map((px) => Math.max(1, Math.round(px * ratio))) as [
      number,
      number,
    ];
    if (element.width !== width) element.width = width;
    if (element.height !== height) element.height = height;
    context.clearRect(0, 0, width, height);
    paint?.({ context, ratio, height, pxPerSec, slices: shown });
  }
  const latest = useRef(drawNow);
  latest.current = drawNow;
  const draw = useCallback(() => latest.current(), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: see `holder`.
  useLayoutEffect(() => {
    timelineMedia.acquire(path);
    const unsubscribe = timelineMedia.subscribe(path, draw);
    return () => {
      unsubscribe();
      timelineMedia.release(path);
    };
  }, [path, holder, draw]);
  useCanvasResize(canvas, box, draw);
  useCanvasEnv(canvas, draw, ink);
  // In the same frame as the blocks above it, or the pictures would trail behind them.
  useLayoutEffect(draw);
  return canvas;
}
