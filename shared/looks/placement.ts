import { clamp } from '../general/clamp.ts';
import type { Position } from '../records/looks.ts';
import type { Style } from './style.ts';

/** Between a caption, title or watermark and every edge, as a fraction of the frame's width. */
const FRAME_MARGIN = 0.04;
/** Limits of the scale of a street question title and of a reveal picture. */
export const MIN_SCALE = 0.2;
export const MAX_SCALE = 3;

/** A box's size as fractions of the frame's. */
export interface BoxSize {
  w: number;
  h: number;
}

/** A centre on one axis kept so that the box stays the margin inside; a box too large for that is centred. */
export const inFrameCentre = (c: number, size: number, margin: number): number =>
  clamp(c, Math.min(margin + size / 2, 0.5), Math.max(1 - margin - size / 2, 0.5));

/** `aspect` is the frame's width / height: the margin is as many pixels on both axes. */
export const keepInFrame = (pos: Position, size: BoxSize, aspect: number): Position => ({
  cx: inFrameCentre(pos.cx, size.w, FRAME_MARGIN),
  cy: inFrameCentre(pos.cy, size.h, FRAME_MARGIN * aspect),
});

/**
 * How much a caption, title or text watermark must shrink so that a long text stays inside the frame; 1 for one
 * that fits. Each surface measures its drawn box and sets the answer as the box's `zoom`.
 */
export const shrinkToFrame = (size: BoxSize, aspect: number): number =>
  measured(size) ? Math.min(1, (1 - FRAME_MARGIN) / size.w, (1 - 2 * FRAME_MARGIN * aspect) / size.h) : 1;

function inFrameAxis(c: number, unit: 'cqw' | 'cqh'): string {
  const margin = `${FRAME_MARGIN * 100}cqw`;
  const low = `min(${margin}, 50${unit} - 50%)`;
  const high = `max(100${unit} - ${margin} - 100%, 50${unit} - 50%)`;
  return `clamp(${low}, ${c * 100}${unit} - 50%, ${high})`;
}

/** Places a caption, title or watermark; the page itself keeps the drawn box inside, however it grows. */
export const wrapperStyle = (pos: Position): Style => ({
  left: '0',
  top: '0',
  transform: `translate(${inFrameAxis(pos.cx, 'cqw')}, ${inFrameAxis(pos.cy, 'cqh')})`,
});

/** Places a street question title or a reveal picture, whose position is kept inside by `clampBoxPos`. */
export const placedWrapperStyle = (pos: Position): Style => ({
  left: `${pos.cx * 100}%`,
  top: `${pos.cy * 100}%`,
  transform: 'translate(-50%,-50%)',
});

export const clampScale = (scale: number): number => clamp(scale, MIN_SCALE, MAX_SCALE);

export const clampPos = (pos: Position): Position => ({ cx: clamp(pos.cx, 0, 1), cy: clamp(pos.cy, 0, 1) });

/** Keeps a box of that size wholly inside the frame. */
export const clampBoxPos = (pos: Position, size: BoxSize): Position => {
  const inside = (c: number, s: number): number => (s >= 1 ? 0.5 : clamp(c, s / 2, 1 - s / 2));
  return { cx: inside(pos.cx, size.w), cy: inside(pos.cy, size.h) };
};

/** The largest scale at which a box that has `size` at `scale` still fits. */
export const titleScaleCap = (scale: number, size: BoxSize): number => scale / Math.max(size.w, size.h);

export const measured = ({ w, h }: BoxSize): boolean =>
  Number.isFinite(w) && Number.isFinite(h) && w > 0 && h > 0;

export function fitTitle(pos: Position, scale: number, size: BoxSize): { pos: Position; scale: number } {
  if (!measured(size)) return { pos, scale };
  const shrunk = Math.min(1, 1 / Math.max(size.w, size.h));
  return {
    pos: clampBoxPos(pos, { w: size.w * shrunk, h: size.h * shrunk }),
    scale: scale * shrunk,
  };
}

/** Where a street question title goes; `restyle` draws it again at a smaller scale, where it may wrap anew. */
export function placeTitle(
  pos: Position,
  scale: number,
  measure: () => BoxSize,
  restyle: (scale: number) => void,
): Position {
  const fit = fitTitle(pos, scale, measure());
  if (fit.scale === scale) return fit.pos;
  restyle(fit.scale);
  const size = measure();
  return measured(size) ? clampBoxPos(pos, size) : fit.pos;
}

/** What a box turned by so many degrees covers. */
export function tiltedBox(w: number, h: number, deg: number): BoxSize {
  const turn = (deg * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(turn)), Math.abs(Math.sin(turn))];
  return { w: w * cos + h * sin, h: w * sin + h * cos };
}
