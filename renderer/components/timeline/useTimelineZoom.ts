/*
 * Holds the visible window of a timeline and the ways to zoom and pan it. The state remembers the
 * length and key that its window was made for, so a render with other ones derives a new view
 * first. User moves go through `change`, and the clamped window then feeds both the scale and the
 * cache.
 */
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { clamp } from '../../../shared/general/clamp.ts';
import { restoredWindow, setCachedWindow } from '../../lib/timeline/rememberedViews.ts';
import {
  clampWindow,
  followLength,
  fullWindow,
  isZoomed,
  panBy,
  panDelta,
  type TimelineWindow,
  windowScale,
  ZOOM_STEP,
  zoomAt,
} from '../../lib/timeline/viewWindow.ts';

/** A wheel that turns this far pans by the whole view. */
const WHEEL_PER_SPAN = 200;

interface Viewed {
  lengthSec: number;
  /** Width of the tracks. */
  widthPx: number;
  /** Its left edge is the tracks' own. */
  origin: RefObject<HTMLElement | null>;
  /** Takes the wheel. */
  body: RefObject<HTMLElement | null>;
  /** Names the timeline: its view comes back with it. */
  cacheKey: string;
}

interface View {
  window: TimelineWindow;
  lengthSec: number;
  cacheKey: string;
}

const opened = (cacheKey: string, lengthSec: number): View => ({
  window: restoredWindow(cacheKey, lengthSec) ?? fullWindow(lengthSec),
  lengthSec,
  cacheKey,
});

/** The stretch of a timeline that the dock shows, and the ways to move it. */
export function useTimelineZoom({ lengthSec, widthPx, origin, body, cacheKey }: Viewed) {
  const [held, setView] = useState(() => opened(cacheKey, lengthSec));
  let view = held;
  // The key is compared first: the window of another timeline must not be stretched to this one's
  // length.
  if (held.cacheKey !== cacheKey) view = opened(cacheKey, lengthSec);
  else if (held.lengthSec !== lengthSec)
    view = { ...held, window: followLength(held.window, held.lengthSec, lengthSec), lengthSec };
  // Setting state while rendering makes React render again at once. That run finds key and length
  // equal, so `view` is `held` and the loop ends.
  if (view !== held) setView(view);

  const window = useMemo(() => clampWindow(view.window, lengthSec), [view.window, lengthSec]);
  const scale = useMemo(() => windowScale(window, widthPx), [window, widthPx]);
  useEffect(() => setCachedWindow(cacheKey, window, lengthSec), [cacheKey, window, lengthSec]);

  // Works from the latest state, so several wheel events before one render add up.
  const change = (next: (window: TimelineWindow) => TimelineWindow) =>
    setView((now) => ({ ...now, window: next(clampWindow(now.window, lengthSec)) }));
  // `at` is a share of the window, not of the timeline: in a window from 10 to 30 s, 0.25 zooms
  // about 15 s.
  const zoomAbout = (factor: number, at = 0.5) =>
    change((now) => zoomAt(now, lengthSec, factor, now.from + at * (now.to - now.from)));

  const onWheel = (event: WheelEvent) => {
    const { deltaX, deltaY } = event;
    if (event.ctrlKey || event.metaKey) {
      const left = origin.current?.getBoundingClientRect().left ?? 0;
      // With the tracks' left edge at 100 px and a width of 800, a pointer at 300 gives 0.25.
      // Tracks without a width zoom about the middle.
      const at = widthPx > 0 ? clamp((event.clientX - left) / widthPx, 0, 1) : 0.5;
      zoomAbout(deltaY < 0 ? ZOOM_STEP : 1 / ZOOM_STEP, at);
    } else if (event.shiftKey || Math.abs(deltaX) > Math.abs(deltaY)) {
      // With Shift held, some browsers report the wheel as `deltaX`, so whichever axis moved is
      // taken.
      const turned = event.shiftKey ? deltaY || deltaX : deltaX;
      // A turn of 50 in a window of 20 s pans by 50 / 200 × 20 = 5 s.
      change((now) => panBy(now, lengthSec, (turned / WHEEL_PER_SPAN) * (now.to - now.from)));
    } else return;
    event.preventDefault();
  };
  // Lets the listener stay attached while it calls the handler of the latest render, with its
  // current length and width.
  const latest = useRef(onWheel);
  latest.current = onWheel;
  useEffect(() => {
    const element = body.current;
    const listen = (event: WheelEvent) => latest.current(event);
    // Not passive: the browser would zoom the page.
    element?.addEventListener('wheel', listen, { passive: false });
    return () => element?.removeEventListener('wheel', listen);
  }, [body]);

  return {
    window,
    scale,
    zoomed: isZoomed(window, lengthSec),
    zoomIn: () => zoomAbout(ZOOM_STEP),
    zoomOut: () => zoomAbout(1 / ZOOM_STEP),
    reset: () => change(() => fullWindow(lengthSec)),
    panByPx: (dx: number) => change((now) => panBy(now, lengthSec, panDelta(now, widthPx, dx))),
    setWindow: (next: TimelineWindow) => change(() => clampWindow(next, lengthSec)),
  };
}

export type TimelineZoom = ReturnType<typeof useTimelineZoom>;
