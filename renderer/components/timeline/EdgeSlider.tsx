import type { ComponentProps } from 'react';
import { fmtCutTime } from '../../lib/format/fmtCutTime.ts';
import { arrowDirection } from '../../lib/keys/arrowDirection.ts';

export interface EdgeSliderProps extends ComponentProps<'div'> {
  sec: number;
  range: readonly [low: number, high: number];
  /** What an arrow key moves it by; with Shift ten times as far. */
  stepSec: number;
  onNudge(deltaSec: number): void;
}

const hundredths = (sec: number): number => Math.round(sec * 100) / 100;

/** The grab area of an edge on the timeline, which the arrow keys move too. */
export const EdgeSlider = ({ sec, range, stepSec, onNudge, ...rest }: EdgeSliderProps) => (
  <div
    role="slider"
    tabIndex={0}
    data-space-plays
    aria-valuemin={hundredths(range[0])}
    aria-valuemax={hundredths(range[1])}
    aria-valuenow={hundredths(sec)}
    aria-valuetext={fmtCutTime(sec)}
    onKeyDown={(event) => {
      const direction = arrowDirection(event.key);
      if (!direction) return;
      event.preventDefault();
      event.stopPropagation();
      onNudge(direction * stepSec * (event.shiftKey ? 10 : 1));
    }}
    {...rest}
  />
);
