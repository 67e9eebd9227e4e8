import { cutOut } from '../faces/cutOut.ts';
import type { Frame, Square } from '../faces/frame.ts';

/** What a square of a frame looks like: a small colour picture with mean 0 and length 1. */
export type Patch = Float32Array;

const SIDE = 16;
/** How far a patch is searched for each way, in its own pixels. */
const REACH = 14;
/** A square with less contrast than this, of 1, is a bare wall: it would match anywhere. */
const LEAST_CONTRAST = 0.012;
const SIZE_STEP = 1.06;

const viewOf = ({ x, y, size }: Square, side: number) => ({
  x,
  y,
  angle: 0,
  step: size / SIDE,
  width: side,
  height: side,
});

function normalised(values: Float32Array): Patch | null {
  const area = SIDE * SIDE;
  for (let from = 0; from < values.length; from += area) {
    const plane = values.subarray(from, from + area);
    const mean = plane.reduce((sum, value) => sum + value) / area;
    for (let i = 0; i < area; i++) plane[i]! -= mean;
  }
  const length = Math.hypot(...values);
  return length / Math.sqrt(values.length) < LEAST_CONTRAST ? null : values.map((value) => value / length);
}

/** Null where there is nothing to recognise. */
export const patchAt = (frame: Frame, box: Square): Patch | null =>
  normalised(cutOut(frame, viewOf(box, SIDE), 0, 1).slice());

/** The correlation of two patches: 1 when they are the same. */
export const similarity = (a: Patch, b: Patch | null): number =>
  b ? a.reduce((sum, value, i) => sum + value * b[i]!, 0) : 0;

/** The patch with a share of a newer one in it. */
export const blended = (patch: Patch, newer: Patch, share: number): Patch =>
  normalised(patch.map((value, i) => (value + (newer[i]! - value) * share) * SIDE)) ?? patch;

/** Where near a box the patch fits best. */
export function findPatch(frame: Frame, patch: Patch, near: Square): Square {
  const side = SIDE + 2 * REACH;
  const around = cutOut(frame, viewOf(near, side), 0, 1);
  const scoreAt = (left: number, top: number): number => {
    let [product, spread] = [0, 1e-6];
    for (let plane = 0, i = 0; plane < 3; plane++) {
      let sum = 0;
      for (let row = 0; row < SIDE; row++)
        for (let at = (plane * side + top + row) * side + left, end = at + SIDE; at < end; at++, i++) {
          const value = around[at]!;
          product += value * patch[i]!;
          sum += value;
          spread += value * value;
        }
      spread -= (sum * sum) / (SIDE * SIDE);
    }
    // Of two places that fit alike, the nearer one is right.
    return product / Math.sqrt(Math.max(1e-6, spread)) - 0.005 * Math.hypot(left - REACH, top - REACH);
  };
  let best = { left: REACH, top: REACH, score: Number.NEGATIVE_INFINITY };
  for (let top = 0; top <= 2 * REACH; top++)
    for (let left = 0; left <= 2 * REACH; left++) {
      const score = scoreAt(left, top);
      if (score > best.score) best = { left, top, score };
    }

  // Then between the pixels, or the box would drift, and a little nearer or further.
  const step = near.size / SIDE;
  const rough = { ...near, x: near.x + (best.left - REACH) * step, y: near.y + (best.top - REACH) * step };
  const bestOf = (boxes: Square[], gain: number): Square =>
    boxes
      .map((box, index) => ({ box, fit: similarity(patch, patchAt(frame, box)) - (index > 0 ? gain : 0) }))
      .reduce((a, b) => (b.fit > a.fit ? b : a)).box;
  const shifts = [0, -step / 3, step / 3];
  const exact = bestOf(
    shifts.flatMap((dx) => shifts.map((dy) => ({ ...rough, x: rough.x + dx, y: rough.y + dy }))),
    0,
  );
  return bestOf(
    [1, SIZE_STEP, 1 / SIZE_STEP].map((by) => ({ ...exact, size: exact.size * by })),
    0.01,
  );
}
