import { MIN_REGION_W } from '../../../shared/framing/cropDims.ts';
import { type Rect, regionRectAt } from '../../../shared/framing/rectAt.ts';
import { clamp } from '../../../shared/general/clamp.ts';
import type { LayoutRegion, RegionKeyframe } from '../../../shared/records/framing.ts';
import { TIME_NOISE } from '../../../shared/records/time.ts';

/** Keyframes this close to a new one are replaced by it. */
const KF_MERGE_SEC = 0.05;
const JUMP_PAST_SEC = 0.0001;

/** A box moved to lie inside the frame. */
export const insideFrame = ({ x, y, w, h }: Rect): Rect => ({
  x: clamp(x, 0, 1 - w),
  y: clamp(y, 0, 1 - h),
  w,
  h,
});

const isSame = (a: RegionKeyframe | undefined, b: RegionKeyframe): boolean =>
  a !== undefined && a.t === b.t && a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h;

function withKeyframes(region: LayoutRegion, keyframes: RegionKeyframe[]): LayoutRegion {
  const unchanged =
    keyframes.length === region.keyframes.length &&
    keyframes.every((key, i) => isSame(region.keyframes[i], key));
  return unchanged ? region : { ...region, keyframes };
}

function putKeyframe(region: LayoutRegion, t: number, box: Rect): LayoutRegion {
  const others = region.keyframes.filter((key) => Math.abs(key.t - t) > KF_MERGE_SEC + TIME_NOISE);
  return withKeyframes(
    region,
    [...others, { t, ...insideFrame(box) }].sort((a, b) => a.t - b.t),
  );
}

/** Pins the region at a place, with the size it has then. */
export const upsertKeyframe = (region: LayoutRegion, t: number, x: number, y: number): LayoutRegion =>
  putKeyframe(region, t, { ...regionRectAt(region, t), x, y });

/** Pins the region where it is. */
export const addKeyframe = (region: LayoutRegion, t: number): LayoutRegion =>
  putKeyframe(region, t, regionRectAt(region, t));

/** Resizes the box about its centre, pinned at that time only. */
export function zoomKeyframe(region: LayoutRegion, t: number, factor: number): LayoutRegion {
  const { x, y, w, h } = regionRectAt(region, t);
  const scale = Math.max(Math.min(factor, 1 / w, 1 / h), MIN_REGION_W / w);
  return putKeyframe(region, t, {
    x: x + (w - w * scale) / 2,
    y: y + (h - h * scale) / 2,
    w: w * scale,
    h: h * scale,
  });
}

/** Holds the region still at a place from beginning to end. */
export const setStaticRegion = (region: LayoutRegion, t: number, x: number, y: number): LayoutRegion =>
  withKeyframes(region, [{ t, ...insideFrame({ ...regionRectAt(region, t), x, y }) }]);

/** The user takes over: the region stays where it is at that time. */
export function takeManualControl(region: LayoutRegion, t: number): LayoutRegion {
  const held = withKeyframes(region, [{ t, ...regionRectAt(region, t) }]);
  return held.mode === 'manual' ? held : { ...held, mode: 'manual' };
}

/** Never removes the last keyframe: a region without any would jump to the corner. */
export const removeKeyframe = (region: LayoutRegion, index: number): LayoutRegion =>
  region.keyframes.length <= 1 || !region.keyframes[index]
    ? region
    : { ...region, keyframes: region.keyframes.toSpliced(index, 1) };

export function retimeKeyframe(
  region: LayoutRegion,
  index: number,
  t: number,
  lo: number,
  hi: number,
): LayoutRegion {
  const keyframe = region.keyframes[index];
  if (!keyframe) return region;
  const moved = region.keyframes.with(index, { ...keyframe, t: clamp(t, lo, hi) });
  return withKeyframes(
    region,
    moved.sort((a, b) => a.t - b.t),
  );
}

/** The nearest keyframe within the window, the later of two equally near; -1 when there is none. */
export function keyframeIndexNear(region: LayoutRegion, t: number, windowSec = KF_MERGE_SEC): number {
  let nearest = -1;
  let least = windowSec;
  region.keyframes.forEach((key, i) => {
    const distance = Math.abs(key.t - t);
    if (distance > least + TIME_NOISE) return;
    nearest = i;
    least = distance;
  });
  return nearest;
}

/** The next time after `t` when `direction` is positive, else the one before; null at the end of the list. */
export function neighborKeyframeTime(times: readonly number[], t: number, direction: number): number | null {
  const beyond = times.filter((time) =>
    direction > 0 ? time > t + JUMP_PAST_SEC : time < t - JUMP_PAST_SEC,
  );
  if (beyond.length === 0) return null;
  return beyond.reduce((best, time) => (direction > 0 ? Math.min(best, time) : Math.max(best, time)));
}
