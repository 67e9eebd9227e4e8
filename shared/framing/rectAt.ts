import type { LayoutRegion, ReframeCrop, RegionKeyframe } from '../records/framing.ts';

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** `w` and `h` stand in for a keyframe without a size. */
export const rectOf = (keyframe: RegionKeyframe, w: number, h: number): Rect => ({
  x: keyframe.x,
  y: keyframe.y,
  w: keyframe.w ?? w,
  h: keyframe.h ?? h,
});

/**
 * Where keyframes, sorted by time, put a box at `t`: linear between them, held before the first and after the last.
 * `w` and `h` stand in for keyframes without a size.
 */
export function rectAt(keyframes: readonly RegionKeyframe[], t: number, w: number, h: number): Rect {
  const first = keyframes[0];
  const last = keyframes.at(-1);
  if (!first || !last) return { x: 0, y: 0, w, h };
  if (t <= first.t) return rectOf(first, w, h);
  if (t > last.t) return rectOf(last, w, h);
  // Halving, because this runs on every drawn frame and hours of following hold tens of thousands of keyframes.
  let low = 1;
  let high = keyframes.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (keyframes[middle]!.t < t) low = middle + 1;
    else high = middle;
  }
  const from = keyframes[low - 1]!;
  const to = keyframes[low]!;
  const a = rectOf(from, w, h);
  const b = rectOf(to, w, h);
  const part = (t - from.t) / (to.t - from.t || 1);
  const between = (start: number, end: number): number => start + (end - start) * part;
  return { x: between(a.x, b.x), y: between(a.y, b.y), w: between(a.w, b.w), h: between(a.h, b.h) };
}

/** A region's rectangle in fractions of the source frame. */
export const regionRectAt = (region: LayoutRegion, t: number): Rect =>
  rectAt(region.keyframes, t, region.w, region.h);

/** A crop's rectangle in source pixels. */
export const cropAt = (crop: ReframeCrop, t: number): Rect => rectAt(crop.keyframes, t, crop.w, crop.h);
