import { clamp } from '../../../../shared/general/clamp.ts';
import type { FaceSample, LayoutDoc, LayoutRegion } from '../../../../shared/records/framing.ts';
import { restDims } from '../../framing/punchAmount.ts';

/** By its centre, in fractions of the frame. */
export interface CentredBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Of an even count the upper middle value, so that it is always one that was really seen. */
export const upperMedian = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

/** A box around a face that is square in pixels. */
export const squareBox = ({ x, y, h }: Omit<FaceSample, 't'>, width: number, height: number): CentredBox => ({
  x,
  y,
  w: width > 0 ? (h * height) / width : h,
  h,
});

/** Intersection over union. */
export function iou(a: CentredBox, b: CentredBox): number {
  const shared = (at: 'x' | 'y', size: 'w' | 'h'): number =>
    Math.max(
      0,
      Math.min(a[at] + a[size] / 2, b[at] + b[size] / 2) - Math.max(a[at] - a[size] / 2, b[at] - b[size] / 2),
    );
  const intersection = shared('x', 'w') * shared('y', 'h');
  const union = a.w * a.h + b.w * b.h - intersection;
  return union > 0 ? intersection / union : 0;
}

/** A crop at rest that is centred on each of the points in turn, as far as the frame allows. */
export function restRegion(
  doc: LayoutDoc,
  track: number,
  centres: readonly Omit<FaceSample, 'h'>[],
): LayoutRegion {
  const { w, h } = restDims(doc, 'single');
  const keyframes = centres.map(({ t, x, y }) => ({
    t,
    x: clamp(x - w / 2, 0, 1 - w),
    y: clamp(y - h / 2, 0, 1 - h),
  }));
  return { track, slot: 0, w, h, keyframes };
}
