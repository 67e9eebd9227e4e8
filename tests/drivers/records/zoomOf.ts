import type { Zoom } from '../../../shared/records/zooms.ts';

/** A zoom named after its start. */
export const zoomOf = (start: number, end: number, change: Partial<Zoom> = {}): Zoom => ({
  id: `z${start}`,
  start,
  end,
  scale: 1.2,
  ease: 'snap',
  origin: 'auto',
  ...change,
});
