import { type TimelineScale, type TimelineWindow, timeToPx } from './viewWindow.ts';

const WINDOW_EPS = 0.001;

const isUsable = (ratio: number | undefined): ratio is number =>
  !!ratio && ratio > 0 && Number.isFinite(ratio);

/** The nearest whole device pixel: between two of them a line looks blurred. */
export function snapPixelToDeviceGrid(px: number, ratio?: number): number {
  if (!Number.isFinite(px)) return 0;
  const pixels = [ratio, globalThis.devicePixelRatio].find(isUsable) ?? 1;
  return Math.round(px * pixels) / pixels;
}

interface PlayheadLook {
  t: number;
  scale: TimelineScale;
  window: TimelineWindow;
  /** False while the timeline has nothing to play. */
  live: boolean;
  lineWidthPx?: number;
  ratio?: number;
}

/** Where the playhead's line stands, centred on its time. */
export const playheadPlacement = ({ t, scale, window, live, lineWidthPx = 2, ratio }: PlayheadLook) => ({
  left: snapPixelToDeviceGrid(timeToPx(t, scale), ratio) - lineWidthPx / 2,
  visible: live && t >= window.from - WINDOW_EPS && t <= window.to + WINDOW_EPS,
});
