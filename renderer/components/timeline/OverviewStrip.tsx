/*
 * Shows which part of the timeline is in view and lets the pointer move it. A press on the bare
 * strip centres the window on the pointer, if zoomed in; a press on the thumb pans it from where
 * it was. Both go through `follow`, which turns pixels into seconds and reports each new window to
 * `onWindow`; the strip keeps no window of its own.
 */
import type { PointerEvent, ReactNode } from 'react';
import { clampWindow, isZoomed, panBy, type TimelineWindow } from '../../lib/timeline/viewWindow.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';
import styles from './OverviewStrip.module.css';

/**
 * The thumb is at least this wide and starts at 98.5 % at the latest, so deep zoom can't make it
 * vanish.
 */
const LEAST_THUMB_PCT = 1.5;

interface OverviewStripProps {
  lengthSec: number;
  window: TimelineWindow;
  onWindow: (window: TimelineWindow) => void;
  disabled: boolean;
  /** Drawn over the thumb. */
  children?: ReactNode;
}

/** The whole timeline; its thumb is what the dock shows of it. */
export function OverviewStrip({ lengthSec, window, onWindow, disabled, children }: OverviewStripProps) {
  const startDrag = usePointerDrag();
  const span = window.to - window.from;
  const zoomed = isZoomed(window, lengthSec);
  const pct = (sec: number) => (lengthSec > 0 ? (sec / lengthSec) * 100 : 0);

  /** Follows the pointer; `windowAt` gets the seconds under it and how far it came. */
  const follow = (
    event: PointerEvent<HTMLElement>,
    windowAt: (sec: number, moved: number) => TimelineWindow,
  ) => {
    // The press may come from the strip or the thumb; both are measured against the strip.
    const { left, width } = event.currentTarget.closest(`.${styles.strip}`)!.getBoundingClientRect();
    if (event.button !== 0 || disabled || width <= 0) return;
    event.preventDefault();
    // Without this, a press on the thumb would reach the strip as well and centre the window
    // there.
    event.stopPropagation();
    const secAt = (clientX: number) => ((clientX - left) / width) * lengthSec;
    const from = secAt(event.clientX);
    // `moved` counts from the press, not from the last move, and `windowAt` keeps the window of
    // that moment. On a 500 px strip of 100 s, going from 250 to 300 px gives second 60 and 10
    // moved.
    const move = ({ clientX }: { clientX: number }) =>
      onWindow(windowAt(secAt(clientX), secAt(clientX) - from));
    startDrag(event, { onMove: move });
    // Runs once for the press itself, so a plain click on the strip already moves the window.
    move(event);
  };

  return (
    <div
      className={styles.strip}
      data-disabled={disabled || undefined}
      onPointerDown={(event) =>
        zoomed && follow(event, (sec) => clampWindow({ from: sec - span / 2, to: sec + span / 2 }, lengthSec))
      }
    >
      <div
        className={styles.thumb}
        data-zoomed={zoomed || undefined}
        title="Drag to move what the timeline is showing"
        style={{
          left: `${Math.min(100 - LEAST_THUMB_PCT, pct(window.from))}%`,
          width: lengthSec > 0 ? `${Math.max(LEAST_THUMB_PCT, pct(span))}%` : 0,
        }}
        onPointerDown={(event) => follow(event, (_, moved) => panBy(window, lengthSec, moved))}
      />
      {children}
    </div>
  );
}
