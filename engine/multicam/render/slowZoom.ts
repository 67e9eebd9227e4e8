import { median } from '../../../shared/framing/median.ts';
import type { Rect } from '../../../shared/framing/rectAt.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { SLOW_ZOOM_PUSH } from '../../../shared/multicam/slowZoom.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { Size } from '../../compose/video/paneFilters.ts';
import type { SubjectPoint } from '../shootPlan.ts';

/** Runs over `start` to `end` of the master; the point `x`, `y` of the picture holds still. */
export interface SlowZoom extends Span {
  x: number;
  y: number;
}

/** Towards whoever talks in the shot; towards the middle when nobody was seen. */
export function slowZoomOver({ start, end }: Span, subjects: readonly SubjectPoint[] = []): SlowZoom {
  const seen = subjects.filter(([sec]) => sec >= start && sec < end);
  const usual = (axis: 1 | 2): number =>
    seen.length > 0 ? clamp(median(seen.map((point) => point[axis])), 0, 1) : 0.5;
  return { start, end, x: usual(1), y: usual(2) };
}

export function zoomedCrop({ start, end, x, y }: SlowZoom, masterSec: number, { width, height }: Size): Rect {
  const push = SLOW_ZOOM_PUSH * clamp((masterSec - start) / (end - start), 0, 1);
  return { x: width * push * x, y: height * push * y, w: width * (1 - push), h: height * (1 - push) };
}
