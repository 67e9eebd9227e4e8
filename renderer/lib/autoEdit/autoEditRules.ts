import { mergeSpans } from '../../../shared/cuts/spans.ts';
import type { Span } from '../../../shared/records/time.ts';
import type { Zoom } from '../../../shared/records/zooms.ts';
import { SEAM_SEC } from '../pieces/masterTime.ts';

type Zooms = readonly Zoom[];

/** The stretches of the source that the pieces use, in source order. */
export const windowsOf = (pieces: readonly Span[]): Span[] =>
  pieces.length === 1
    ? pieces.map(({ start, end }) => ({ start, end }))
    : mergeSpans(pieces).map(([start, end]) => ({ start, end }));

/** What plays without a jump, in play order. */
export function keptShots(spans: readonly Span[]): [start: number, end: number][] {
  const shots: [number, number][] = [];
  for (const { start, end } of spans) {
    const last = shots.at(-1);
    if (last && Math.abs(start - last[1]) <= SEAM_SEC) last[1] = end;
    else shots.push([start, end]);
  }
  return shots;
}

export const sameWindow = (a: Span, b: Span): boolean =>
  Math.abs(a.start - b.start) <= SEAM_SEC && Math.abs(a.end - b.end) <= SEAM_SEC;

/** False once the user has trimmed by hand what a run had trimmed: later runs leave the ends alone. */
export const trimIsOurs = (autoTrim: Span | undefined, span: Span): boolean =>
  !autoTrim || sameWindow(autoTrim, span);

const isNewTo = (before: Zooms) => {
  const known = new Set(before.map(({ id }) => id));
  return ({ id }: Zoom) => !known.has(id);
};

/** Without the new zooms that stand where the user removed one; the list `before` when nothing else changed. */
export function withoutRemoved(zooms: Zooms, before: Zooms, removed: readonly Span[] = []): Zooms {
  const isNew = isNewTo(before);
  const kept = zooms.filter(
    (zoom) => !isNew(zoom) || !removed.some(({ start, end }) => start < zoom.end && zoom.start < end),
  );
  return kept.length === before.length && kept.every((zoom, i) => zoom === before[i]) ? before : kept;
}

export const addedZooms = (zooms: Zooms, before: Zooms): number => zooms.filter(isNewTo(before)).length;
