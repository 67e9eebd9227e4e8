import { clampLeftW, clampRightW, clampTimelineH, LEFT_MIN, RIGHT_MIN, TIMELINE_MIN } from './panelLayout.ts';

/** A folded column. */
const STRIP_W = 26;
/** What the fitting keeps for the centre, as far as the columns' least widths allow. */
const CENTRE_MIN = 560;
const CENTRE_MIN_H = 340;

interface ShellWidthsInput {
  /** Null: the mode has no such column. */
  leftW: number | null;
  rightW: number | null;
  /** False: folded to its strip. */
  leftShown: boolean;
  rightShown: boolean;
  /** 0 until it has been measured. */
  windowW: number;
}

export function shellWidths(input: ShellWidthsInput): { leftPx: number; rightPx: number } {
  const { leftW, rightW, windowW } = input;
  const leftOpen = leftW !== null && input.leftShown;
  const rightOpen = rightW !== null && input.rightShown;
  const strips = (leftW !== null && !leftOpen ? STRIP_W : 0) + (rightW !== null && !rightOpen ? STRIP_W : 0);
  let left = leftOpen ? clampLeftW(leftW) : 0;
  let right = rightOpen ? clampRightW(rightW) : 0;

  const room = windowW - CENTRE_MIN - strips;
  if (windowW > 0 && left + right > room) {
    const share = Math.max(0, room) / (left + right);
    if (leftOpen) left = clampLeftW(left * share);
    if (rightOpen) right = clampRightW(right * share);
    // Minimum widths or rounding can make the columns too wide in total; the left one shrinks first.
    if (leftOpen) left -= Math.min(Math.max(0, left + right - room), left - LEFT_MIN);
    if (rightOpen) right -= Math.min(Math.max(0, left + right - room), right - RIGHT_MIN);
  }
  return {
    leftPx: leftW !== null && !leftOpen ? STRIP_W : left,
    rightPx: rightW !== null && !rightOpen ? STRIP_W : right,
  };
}

export function shellHeights(input: { timelineH: number; windowH: number }): { timelinePx: number } {
  const wanted = clampTimelineH(input.timelineH);
  if (input.windowH <= 0) return { timelinePx: wanted };
  const most = Math.max(TIMELINE_MIN, Math.round(input.windowH - CENTRE_MIN_H));
  return { timelinePx: Math.min(wanted, most) };
}
