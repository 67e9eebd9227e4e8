import type { DesktopWindow } from '../../desktop/types.ts';

/** The window when its page can still be talked to. */
export const liveWindow = (window: DesktopWindow | null): DesktopWindow | null =>
  window && !window.isDestroyed() && !window.isCrashed() ? window : null;

export function focusWindow(window: DesktopWindow): void {
  if (window.isMinimised()) window.restore();
  window.focus();
}
