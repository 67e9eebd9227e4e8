import type { RegionKeyframe } from '../records/framing.ts';
import { type Rect, rectAt, rectOf } from './rectAt.ts';

export interface Sample {
  t: number;
  rect: Rect;
}

/**
 * What a stretch of a box's movement looks like by itself: the box at both ends and at every keyframe between.
 * Two keyframes at one time are a jump. Each gives its own box, else the jump would become a slow pan.
 */
export function samplesWithin(
  keyframes: readonly RegionKeyframe[],
  start: number,
  end: number,
  w: number,
  h: number,
): Sample[] {
  const opening = keyframes.findLast(({ t }) => t === start);
  return [
    { t: start, rect: opening ? rectOf(opening, w, h) : rectAt(keyframes, start, w, h) },
    ...keyframes
      .filter(({ t }) => t > start && t < end)
      .map((keyframe) => ({ t: keyframe.t, rect: rectOf(keyframe, w, h) })),
    { t: end, rect: rectAt(keyframes, end, w, h) },
  ];
}
