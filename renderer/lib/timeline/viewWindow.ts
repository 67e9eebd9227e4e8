import { patched } from '../../../shared/general/patched.ts';

/** The stretch of a mode's timeline that the dock shows, in seconds. */
export interface TimelineWindow {
  from: number;
  to: number;
}

/** A window drawn over a width. */
export interface TimelineScale {
  pxPerSec: number;
  offsetSec: number;
}

/** The narrowest view that zooming in reaches. */
const MIN_WINDOW_SEC = 2;
export const ZOOM_STEP = 1.35;
const ZOOMED_BY_SEC = 0.001;
const DETAIL_MARGIN_SEC = 30;

export const fullWindow = (length: number): TimelineWindow => ({ from: 0, to: Math.max(0, length) });

/** The window moved back inside the timeline; one that is wider shows all of it. */
export function clampWindow(window: TimelineWindow, length: number): TimelineWindow {
  const full = fullWindow(length);
  const span = window.to - window.from;
  if (!(span > 0 && span < full.to)) return patched(window, full);
  const from = Math.min(Math.max(0, window.from), full.to - span);
  return from === window.from ? window : { from, to: from + span };
}

/** Zooms about a time that keeps its place on the screen. */
export function zoomAt(
  window: TimelineWindow,
  length: number,
  factor: number,
  anchorSec: number,
): TimelineWindow {
  const full = fullWindow(length);
  const span = window.to - window.from;
  if (!(span > 0)) return patched(window, full);
  const next = Math.min(full.to, Math.max(span / factor, Math.min(MIN_WINDOW_SEC, full.to)));
  const from = anchorSec - Math.min(1, Math.max(0, (anchorSec - window.from) / span)) * next;
  return next === span ? clampWindow(window, length) : clampWindow({ from, to: from + next }, length);
}

export const panBy = (window: TimelineWindow, length: number, deltaSec: number): TimelineWindow =>
  patched(window, clampWindow({ from: window.from + deltaSec, to: window.to + deltaSec }, length));

/** Seconds to pan for a pointer move: the content follows the hand. */
export const panDelta = (window: TimelineWindow, widthPx: number, dx: number): number =>
  widthPx <= 0 ? 0 : -(dx / widthPx) * (window.to - window.from);

export const isPanGesture = (press: { button: number }, spaceHeld: boolean): boolean =>
  press.button === 1 || (press.button === 0 && spaceHeld);

export function windowScale(window: TimelineWindow, widthPx: number): TimelineScale {
  const span = window.to - window.from;
  return { pxPerSec: span > 0 ? widthPx / span : 0, offsetSec: window.from };
}

export const timeToPx = (sec: number, scale: TimelineScale): number =>
  (sec - scale.offsetSec) * scale.pxPerSec;

export const pxToTime = (px: number, scale: TimelineScale): number =>
  scale.pxPerSec > 0 ? px / scale.pxPerSec + scale.offsetSec : scale.offsetSec;

export const isZoomed = (window: TimelineWindow, length: number): boolean =>
  window.to - window.from < Math.max(0, length) - ZOOMED_BY_SEC;

/** A zoomed view stays where it is; one that shows everything grows and shrinks with the timeline. */
export function followLength(window: TimelineWindow, wasLength: number, nowLength: number): TimelineWindow {
  if (wasLength === nowLength) return window;
  if (window.to <= window.from) return fullWindow(nowLength);
  if (wasLength <= 0 || isZoomed(clampWindow(window, wasLength), wasLength)) return window;
  return fullWindow(nowLength);
}

/** The view around one span. */
export const detailWindow = (
  start: number,
  end: number,
  length: number,
  pad = DETAIL_MARGIN_SEC,
): TimelineWindow => ({ from: Math.max(0, start - pad), to: Math.min(length, end + pad) });
