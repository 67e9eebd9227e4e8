/*
 * Lays out a timeline's ruler for a given zoom. `rulerTicks` gets a label step and a tick step
 * from `rulerConfig`, counts the tick numbers that fall within both view and timeline, and labels
 * those that lie on a label step.
 */
import type { TimelineWindow } from './viewWindow.ts';

/**
 * Must stay ascending, since the searches below take the first step that fits.
 */
const SECOND_MULTIPLIERS = [1, 2, 3, 5, 10, 15, 30, 60, 120, 300, 600, 900, 1800, 3600] as const;
const TICK_MULTIPLIERS = [0.25, 0.5, ...SECOND_MULTIPLIERS] as const;
const MIN_LABEL_SPACING_PX = 120;
const MIN_TICK_SPACING_PX = 18;
const EPS = 0.0001;

interface RulerTick {
  t: number;
  /** Null for a minor tick. */
  label: string | null;
}

const isWhole = (value: number): boolean => Math.abs(value - Math.round(value)) <= EPS;

/** The first step that is wide enough on screen. */
const intervalFor = (pxPerSec: number, spacingPx: number, steps: readonly number[]): number =>
  steps.find((step) => step * pxPerSec >= spacingPx) ?? steps.at(-1)!;

/** Chooses tick steps so that labels never overlap and each label lies on a tick. */
export function rulerConfig(pxPerSec: number): { labelSec: number; tickSec: number } {
  const labelSec = intervalFor(pxPerSec, MIN_LABEL_SPACING_PX, SECOND_MULTIPLIERS);
  const finest = intervalFor(pxPerSec, MIN_TICK_SPACING_PX, TICK_MULTIPLIERS);
  // Used when the finest tick does not divide the label step: at 9.5 px/s labels come every 15 s
  // and 2 s ticks would miss them, so 3 s is taken.
  const fits = (step: number) =>
    step >= finest && step <= labelSec && isWhole(labelSec / step) && step * pxPerSec >= MIN_TICK_SPACING_PX;
  return {
    labelSec,
    tickSec: isWhole(labelSec / finest) ? finest : (TICK_MULTIPLIERS.find(fits) ?? labelSec),
  };
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');

export function formatRulerLabel(seconds: number): string {
  // Rounded before it is split, so 59.6 gives 1:00 and not 0:60.
  const total = Number.isFinite(seconds) ? Math.max(0, Math.round(seconds)) : 0;
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  const rest = twoDigits(total % 60);
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`;
}

/** The ticks of the shown part of a timeline. */
export function rulerTicks(window: TimelineWindow, pxPerSec: number, length: number): RulerTick[] {
  if (!(pxPerSec > 0 && length > 0)) return [];
  const { labelSec, tickSec } = rulerConfig(pxPerSec);
  // Ticks are numbered from zero, not from the view's edge, so they keep their times while the
  // view pans.
  const first = Math.max(0, Math.ceil(Math.max(0, window.from) / tickSec - EPS));
  const last = Math.floor(Math.min(window.to, length) / tickSec + EPS);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, i) => {
    const t = (first + i) * tickSec;
    return { t, label: isWhole(t / labelSec) ? formatRulerLabel(t) : null };
  });
}
