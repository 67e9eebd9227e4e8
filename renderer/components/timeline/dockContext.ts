import { createContext, use } from 'react';
import type { TimelineScale, TimelineWindow } from '../../lib/timeline/viewWindow.ts';

/** These keep their identity, and always act on the latest view: a drag may hold on to them. */
export interface DockActions {
  seek(sec: number): void;
  setWindow(window: TimelineWindow): void;
  /** Pauses, in a mode that doesn't play on through a scrub. */
  pauseForScrub(): void;
  /** The time under a pointer; beside the tracks it lies outside the window. */
  timeAt(clientX: number): number;
  /** Seeks to the time under a pointer, within the timeline. */
  scrubTo(clientX: number): void;
  /** The dock's outer sides on the screen. */
  sides(): { left: number; right: number };
  /** The clock shows the length that a drag would leave; null ends that. */
  showDraftTotal(sec: number | null): void;
}

/** What the dock's rows, tools and overview draw with. x = 0 is the left edge of every row. */
interface DockView extends DockActions {
  scale: TimelineScale;
  window: TimelineWindow;
  durationSec: number;
  widthPx: number;
}

export const DockContext = createContext<DockView | null>(null);

export function useDock(): DockView {
  const view = use(DockContext);
  if (!view) throw new Error('A row of the timeline must stand inside a TimelineDock.');
  return view;
}
