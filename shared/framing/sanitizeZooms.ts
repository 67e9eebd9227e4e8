import { isNum, isRec, isStr } from '../general/typeGuards.ts';
import { inOrder } from '../records/time.ts';
import type { Zoom } from '../records/zooms.ts';

/** How much closer a zoom goes. */
export const ZOOM_SCALES = { subtle: 1.1, medium: 1.2, strong: 1.3 } as const;
const SCALES: readonly unknown[] = Object.values(ZOOM_SCALES);
const KEYS: readonly (keyof Zoom)[] = ['id', 'start', 'end', 'scale', 'ease', 'origin'];

const isZoom = (value: unknown): value is Zoom =>
  isRec(value) &&
  isStr(value.id) &&
  value.id !== '' &&
  isNum(value.start) &&
  isNum(value.end) &&
  value.start >= 0 &&
  value.end > value.start &&
  SCALES.includes(value.scale) &&
  (value.ease === 'snap' || value.ease === 'smooth') &&
  (value.origin === 'auto' || value.origin === 'user');

/** A zoom with nothing but its own fields, or null for anything else. */
export function asZoom(value: unknown): Zoom | null {
  if (!isZoom(value)) return null;
  if (Object.keys(value).length === KEYS.length) return value;
  const { id, start, end, scale, ease, origin } = value;
  return { id, start, end, scale, ease, origin };
}

/** The valid zooms of a list, sorted; of two that overlap the earlier one stays. Returns a clean list unchanged. */
export function sanitizeZooms(value: unknown): readonly Zoom[] {
  if (!Array.isArray(value)) return [];
  const clean: Zoom[] = [];
  const sound = value.map(asZoom).filter((zoom) => zoom !== null);
  for (const zoom of inOrder(sound)) if (zoom.start >= (clean.at(-1)?.end ?? 0)) clean.push(zoom);
  return clean.length === value.length && clean.every((zoom, i) => zoom === value[i]) ? value : clean;
}
