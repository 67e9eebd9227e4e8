import { useEffect, useRef } from 'react';
import { getDockNudge, getDockZoom, setDockNudge, setDockZoom } from '../../lib/player/dockControls.ts';
import type { TimelineZoom } from './useTimelineZoom.ts';

type Step = (direction: -1 | 1, big: boolean) => void;

/** Lends the dock's zoom and steps to the editor's keys while it is shown. */
export function useDockKeys(zoom: TimelineZoom, step: Step): void {
  const latest = useRef({ zoom, step });
  latest.current = { zoom, step };
  useEffect(() => {
    const controls = {
      zoomIn: () => latest.current.zoom.zoomIn(),
      zoomOut: () => latest.current.zoom.zoomOut(),
      reset: () => latest.current.zoom.reset(),
    };
    const nudge: Step = (direction, big) => latest.current.step(direction, big);
    setDockZoom(controls);
    setDockNudge(nudge);
    return () => {
      // Another dock may have taken over.
      if (getDockZoom() === controls) setDockZoom(null);
      if (getDockNudge() === nudge) setDockNudge(null);
    };
  }, []);
}
