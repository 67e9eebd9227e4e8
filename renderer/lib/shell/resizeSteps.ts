import type { Side } from './panelLayout.ts';

const STEP = 8;
const BIG_STEP = 32;

interface ResizeKey {
  /** What the user last chose; the window may leave room for less. */
  stored: number;
  /** What is shown. */
  effective: number;
  key: string;
  shiftKey: boolean;
}

/** Growing keeps a larger stored size, even if the window currently has no room for it. */
const step = ({ stored, effective, shiftKey }: ResizeKey, grows: boolean): number => {
  const by = shiftKey ? BIG_STEP : STEP;
  return grows ? Math.max(effective + by, stored) : effective - by;
};

/** The column's width after an arrow key: the arrow moves its inner edge. Null for any other key. */
export function nextColumnWidth(press: ResizeKey & { side: Side }): number | null {
  if (press.key !== 'ArrowLeft' && press.key !== 'ArrowRight') return null;
  return step(press, (press.key === 'ArrowRight') === (press.side === 'left'));
}

export function nextDockHeight(press: ResizeKey): number | null {
  if (press.key !== 'ArrowUp' && press.key !== 'ArrowDown') return null;
  return step(press, press.key === 'ArrowUp');
}

/** The size to store after a drag that ended at `next`. */
export const commitDockHeight = (drag: { stored: number; effective: number; next: number }): number =>
  drag.next >= drag.effective ? Math.max(drag.next, drag.stored) : drag.next;
