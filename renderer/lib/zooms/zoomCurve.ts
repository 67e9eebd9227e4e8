import { firstWhere } from '../../../shared/cuts/firstWhere.ts';
import { mergeSpans } from '../../../shared/cuts/spans.ts';
import { inOrder, type Span, TIME_NOISE } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';

/** A point of the scale curve over source time. Between points the level runs straight; outside them it is 1. */
export interface ZoomControl {
  t: number;
  level: number;
}

/** Length of a smooth zoom's way in and out. */
export const EASE_SEC = 0.3;
/** A snap takes less than a frame. */
const SNAP_SEC = 1 / 60;
/** The longest straight step of an eased way. */
const EASE_SAMPLE_SEC = 1 / 15;

const isSameTime = (a: number, b: number): boolean => Math.abs(a - b) <= TIME_NOISE;
const smoothstep = (u: number): number => u * u * (3 - 2 * u);

/** Leaves out points that stand where the one before them does. */
function dedupe(controls: readonly ZoomControl[]): ZoomControl[] {
  const kept: ZoomControl[] = [];
  for (const point of controls) {
    const last = kept.at(-1);
    if (!last || point.t - last.t >= TIME_NOISE) kept.push(point);
  }
  return kept;
}

export function levelFrom(controls: readonly ZoomControl[], t: number): number {
  const first = controls[0];
  const last = controls.at(-1);
  if (!first || !last || t < first.t - TIME_NOISE || t > last.t) return 1;
  const next = firstWhere(controls, (point) => point.t >= t);
  const to = controls[next]!;
  const from = controls[next - 1];
  return !from || to.t === t
    ? to.level
    : from.level + ((to.level - from.level) * (t - from.t)) / (to.t - from.t);
}

/** Moves the ways of smooth zooms out of cuts, where nobody would see them. */
function easedOutOfHoles(zooms: readonly Zoom[], holes: readonly Span[]): readonly Zoom[] {
  if (holes.length === 0) return zooms;
  const moved = zooms.map((zoom) => ({ ...zoom }));
  moved.forEach((zoom, i) => {
    if (zoom.ease !== 'smooth') return;
    const before = moved[i - 1];
    const around = holes.find(
      (hole) => hole.start - TIME_NOISE <= zoom.start && zoom.start < hole.end - TIME_NOISE,
    );
    if (around && around.end < zoom.end - TIME_NOISE) {
      if (before && isSameTime(before.end, zoom.start)) before.end = around.end;
      zoom.start = around.end;
    }
    const after = moved[i + 1];
    if (after && isSameTime(after.start, zoom.end)) return;
    const atEnd = holes.find(
      (hole) => hole.start + TIME_NOISE < zoom.end && zoom.end <= hole.end + TIME_NOISE,
    );
    if (atEnd && atEnd.start > zoom.start + TIME_NOISE) zoom.end = atEnd.start;
  });
  return moved;
}

/**
 * Keeps the level still inside every hole: a change that falls into one becomes a snap at its start, which the cut
 * hides. Holes are in order and don't overlap.
 */
function normalise(controls: readonly ZoomControl[], holes: readonly Span[]): ZoomControl[] {
  const out: ZoomControl[] = [];
  let next = 0;
  let previousEnd = Number.NEGATIVE_INFINITY;
  for (const hole of holes) {
    const pin = Math.max(hole.start - SNAP_SEC, previousEnd);
    previousEnd = hole.end;
    const before = levelFrom(controls, pin);
    const after = levelFrom(controls, hole.end);
    const inside = firstWhere(controls, (point) => point.t > pin + TIME_NOISE);
    const beyond = firstWhere(controls, (point) => point.t > hole.end + TIME_NOISE);
    if (inside === beyond && Math.abs(before - after) < TIME_NOISE) continue;
    const upTo = firstWhere(controls, (point) => point.t >= pin - TIME_NOISE);
    out.push(
      ...controls.slice(next, Math.max(next, upTo)),
      { t: pin, level: before },
      { t: hole.start, level: after },
      { t: hole.end, level: after },
    );
    next = beyond;
  }
  return dedupe([...out, ...controls.slice(next)]);
}

function easedWay(from: number, to: number, start: number, length: number): ZoomControl[] {
  const steps = Math.max(1, Math.ceil(length / EASE_SAMPLE_SEC - TIME_NOISE));
  return Array.from({ length: steps + 1 }, (_, k) => ({
    t: start + (length * k) / steps,
    level: from + (to - from) * smoothstep(k / steps),
  }));
}

const snap = (from: number, to: number, at: number): ZoomControl[] => [
  { t: at - SNAP_SEC, level: from },
  { t: at, level: to },
];

/** The scale curve of zooms around the holes of the finished cut. */
export function controlsFor(zooms: readonly Zoom[], holes: readonly Span[] = []): ZoomControl[] {
  const merged = mergeSpans(holes).map(([start, end]) => ({ start, end }));
  const sorted = easedOutOfHoles(inOrder(zooms), merged);
  const points = sorted.flatMap(({ start, end, scale, ease }, i) => {
    const before = sorted[i - 1];
    const after = sorted[i + 1];
    const entry = before && isSameTime(before.end, start) ? before.scale : 1;
    const goesStraightOn = after !== undefined && isSameTime(after.start, end);
    const way = Math.min(EASE_SEC, (end - start) / 2);
    const wayIn = ease === 'snap' ? snap(entry, scale, start) : easedWay(entry, scale, start, way);
    if (goesStraightOn) return wayIn;
    return [...wayIn, ...(ease === 'snap' ? snap(scale, 1, end) : easedWay(scale, 1, end - way, way))];
  });
  return normalise(dedupe(points.sort((a, b) => a.t - b.t)), merged);
}
