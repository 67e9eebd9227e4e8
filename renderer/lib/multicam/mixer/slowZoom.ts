import { clamp } from '../../../../shared/general/clamp.ts';
import { SLOW_ZOOM_PUSH } from '../../../../shared/multicam/slowZoom.ts';
import type { Span } from '../../../../shared/records/time.ts';

/** The percentage that the slow zoom crops from every side of the program picture. */
export function pushPercent(shot: Span | undefined, masterSec: number): number {
  if (!shot || shot.end <= shot.start) return 0;
  return (SLOW_ZOOM_PUSH * clamp((masterSec - shot.start) / (shot.end - shot.start), 0, 1) * 100) / 2;
}
