import { ZOOM_SCALES } from '../../../shared/framing/sanitizeZooms.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import { inOrder, type Span, TIME_NOISE } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';

/** The shortest zoom that a resize leaves and that adding one needs. */
const MIN_ZOOM_SEC = 0.5;
/** How long a new zoom is where nothing stops it sooner. */
const NEW_ZOOM_SEC = 2;
/** The scale of zooms that snap in at cuts, and of those added by hand. */
export const SNAP_SCALE = ZOOM_SCALES.medium;

type Zooms = readonly Zoom[];

/** What a clip and a highlight keep of their zooms. */
interface ZoomOwner {
  autoEdited?: boolean;
  zooms?: Zooms;
  autoZoomsRemoved?: readonly Span[];
}

/** Whether framing is built with zooms: also without any once automatic editing has decided so. */
export const zoomsOn = ({ autoEdited, zooms }: ZoomOwner): boolean =>
  autoEdited === true || (zooms?.length ?? 0) > 0;

export const replace = (zooms: Zooms, id: string, change: (zoom: Zoom) => Zoom): Zooms =>
  zooms.map((zoom) => (zoom.id === id ? change(zoom) : zoom));

/** A change by hand makes a zoom the user's, so that automatic editing leaves it alone. */
const changeByHand = (zooms: Zooms, id: string, change: Partial<Zoom>): Zooms =>
  replace(zooms, id, (zoom) => ({ ...zoom, ...change, origin: 'user' }));

/** What can be seen of zooms: automatic editing names them anew each time. */
export const withoutIds = (zooms: Zooms = []) => zooms.map(({ id: _, ...zoom }) => zoom);

export function removeZoom(zooms: Zooms, id: string): Zooms {
  const rest = zooms.filter((zoom) => zoom.id !== id);
  return rest.length === zooms.length ? zooms : rest;
}

export function setZoomStyle(zooms: Zooms, id: string, style: Partial<Pick<Zoom, 'ease' | 'scale'>>): Zooms {
  const zoom = zooms.find((candidate) => candidate.id === id);
  if (!zoom) return zooms;
  const { ease = zoom.ease, scale = zoom.scale } = style;
  return ease === zoom.ease && scale === zoom.scale ? zooms : changeByHand(zooms, id, { ease, scale });
}

/** Where a zoom may lie without touching its neighbours; null for an unknown one. */
export function room(zooms: Zooms, id: string, bounds: Span): { lo: number; hi: number } | null {
  const sorted = inOrder(zooms);
  const index = sorted.findIndex((zoom) => zoom.id === id);
  if (index < 0) return null;
  return {
    lo: Math.max(bounds.start, sorted[index - 1]?.end ?? bounds.start),
    hi: Math.min(bounds.end, sorted[index + 1]?.start ?? bounds.end),
  };
}

export function moveZoom(zooms: Zooms, id: string, start: number, bounds: Span): Zooms {
  const zoom = zooms.find((candidate) => candidate.id === id);
  const free = room(zooms, id, bounds);
  if (!zoom || !free) return zooms;
  const length = zoom.end - zoom.start;
  if (free.hi - free.lo < length) return zooms;
  const next = clamp(start, free.lo, free.hi - length);
  if (next === zoom.start) return zooms;
  return changeByHand(zooms, id, { start: next, end: Math.min(next + length, free.hi) });
}

export function resizeZoom(zooms: Zooms, id: string, edge: 'start' | 'end', t: number, bounds: Span): Zooms {
  const zoom = zooms.find((candidate) => candidate.id === id);
  const free = room(zooms, id, bounds);
  if (!zoom || !free) return zooms;
  const at =
    edge === 'start'
      ? clamp(t, free.lo, zoom.end - MIN_ZOOM_SEC)
      : clamp(t, Math.min(zoom.start + MIN_ZOOM_SEC, free.hi), free.hi);
  return Math.abs(at - zoom[edge]) <= TIME_NOISE ? zooms : changeByHand(zooms, id, { [edge]: at });
}

const newZoomEnd = (zooms: Zooms, t: number, bounds: Span): number =>
  Math.min(
    t + NEW_ZOOM_SEC,
    bounds.end,
    ...zooms.filter(({ start }) => start >= t).map(({ start }) => start),
  );

/** Why no zoom can be added at `t`, or null when one can. */
export function addZoomRefusal(zooms: Zooms, t: number, bounds: Span): string | null {
  if (zooms.some(({ start, end }) => start <= t && t < end)) return 'The playhead is inside a zoom';
  const isTooShort = newZoomEnd(zooms, t, bounds) - t < MIN_ZOOM_SEC - TIME_NOISE;
  return t < bounds.start || isTooShort ? 'No room for a zoom here' : null;
}

export function addZoomAt(zooms: Zooms, t: number, bounds: Span, makeId: () => string): Zooms | null {
  if (addZoomRefusal(zooms, t, bounds)) return null;
  const end = newZoomEnd(zooms, t, bounds);
  return inOrder([
    ...zooms,
    { id: makeId(), start: t, end, scale: SNAP_SCALE, ease: 'snap', origin: 'user' },
  ]);
}

/** The owner with a list edited by hand; it remembers where automatic zooms went missing. */
export function withZooms<T extends ZoomOwner>(owner: T, zooms: Zooms): T {
  if (zooms === owner.zooms) return owner;
  const kept = new Set(zooms.map(({ id }) => id));
  const removed = (owner.zooms ?? [])
    .filter(({ id, origin }) => origin === 'auto' && !kept.has(id))
    .map(({ start, end }) => ({ start, end }));
  return removed.length === 0
    ? { ...owner, zooms }
    : { ...owner, zooms, autoZoomsRemoved: [...(owner.autoZoomsRemoved ?? []), ...removed] };
}
