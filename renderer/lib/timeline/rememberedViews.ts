import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import { clampWindow, followLength, type TimelineWindow } from './viewWindow.ts';

interface ViewedTimeline {
  mode: string;
  source: string | null;
  durationSec: number;
}

const MAX_ENTRIES = 24;
/** For the life of the page. */
const views = new BoundedMap<string, { window: TimelineWindow; lengthSec: number }>(MAX_ENTRIES);

export function windowCacheKey({ mode, source, durationSec }: ViewedTimeline): string {
  const length = Number.isFinite(durationSec) ? Math.max(0, durationSec) : 0;
  return [mode, source ?? '', length.toFixed(2)].join('\0');
}

export function setCachedWindow(key: string, window: TimelineWindow, lengthSec: number): void {
  views.set(key, { window, lengthSec });
}

/** The view that was last used for this timeline, fitted to its present length. */
export function restoredWindow(key: string, lengthSec: number): TimelineWindow | null {
  const view = views.get(key);
  return view ? clampWindow(followLength(view.window, view.lengthSec, lengthSec), lengthSec) : null;
}
