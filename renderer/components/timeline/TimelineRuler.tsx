/*
 * Draws the time scale above the rows and passes presses and arrow keys on to the dock. Ticks are
 * worked out anew for the shown window on each render; all go into one path, and those with a
 * label get a text as well. It holds no time itself: `onScrub` and `onStep` do the seeking, and
 * the dock measures this element through `ref` to turn a pointer position into seconds.
 */
import type { PointerEventHandler, Ref } from 'react';
import { arrowDirection } from '../../lib/keys/arrowDirection.ts';
import { snapPixelToDeviceGrid } from '../../lib/timeline/playheadPlacement.ts';
import { rulerTicks } from '../../lib/timeline/rulerTicks.ts';
import { type TimelineScale, type TimelineWindow, timeToPx } from '../../lib/timeline/viewWindow.ts';
import styles from './TimelineRuler.module.css';

interface TimelineRulerProps {
  window: TimelineWindow;
  scale: TimelineScale;
  lengthSec: number;
  disabled: boolean;
  onScrub: PointerEventHandler;
  onStep: (direction: -1 | 1, big: boolean) => void;
  ref: Ref<HTMLDivElement>;
}

/** Where the shown part of the timeline lies in time; a press on it scrubs. */
export function TimelineRuler(props: TimelineRulerProps) {
  const { window, scale, lengthSec, disabled, onScrub, onStep, ref } = props;
  const ticks = rulerTicks(window, scale.pxPerSec, lengthSec);
  // Ticks and labels share this rounding, so a label stands exactly at its tick.
  const leftOf = (sec: number) => snapPixelToDeviceGrid(timeToPx(sec, scale));
  // `aria-valuenow` stays 0 in the markup on purpose: the dock writes the real value into the
  // element, and React leaves an attribute alone while its prop doesn't change.
  return (
    <div
      ref={ref}
      role="slider"
      data-space-plays
      aria-label="Scrub the timeline"
      title="Scrub the timeline"
      aria-valuemin={0}
      aria-valuemax={Math.round(lengthSec)}
      aria-valuenow={0}
      aria-disabled={disabled || undefined}
      tabIndex={disabled ? -1 : 0}
      className={styles.ruler}
      onPointerDown={onScrub}
      onKeyDown={(event) => {
        const direction = arrowDirection(event.key);
        // Keys other than the arrows pass untouched, so the dock's own shortcuts still get them.
        if (!direction) return;
        event.preventDefault();
        // Shift asks for the big step. The dock's `step` does nothing while it isn't live, so
        // there is no check for `disabled` here.
        onStep(direction, event.shiftKey);
      }}
    >
      {/* One element for all short ticks, and labels keyed by place: a zoom changes every one of them. */}
      <svg className={styles.minor} aria-hidden="true">
        <path d={ticks.map(({ t }) => `M${leftOf(t)} 0h1v5h-1z`).join('')} />
      </svg>
      {ticks
        .filter(({ label }) => label !== null)
        .map(({ t, label }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: see above.
          <span key={place} className={styles.major} style={{ left: leftOf(t) }}>
            {label}
          </span>
        ))}
    </div>
  );
}
