import { MIN_REGION_W, SINGLE_RATIO } from '../../../shared/framing/cropDims.ts';
import { median } from '../../../shared/framing/median.ts';
import type { FaceSample, LayoutDoc, LayoutRegion } from '../../../shared/records/framing.ts';
import { insideFrame } from './keyframes.ts';
import { restDims } from './punchAmount.ts';
import { clampPunch, type PunchTarget } from './punchLevels.ts';

/** In a punched crop the face sits a little above the middle; at rest it is centred. */
const FACE_Y_IN_CROP = 0.42;
export const CENTRED = 0.5;
const AT_REST = 1 + 1e-9;

interface FaceBox {
  w: number;
  h: number;
  /** Where the face is, as a fraction of the crop's height from its top. */
  anchor: number;
}

const hasFace = (region: LayoutRegion): boolean => (region.face?.length ?? 0) > 0;

/** The sample nearest in time, the earlier of two equally near. */
export function faceAt(region: LayoutRegion, t: number): FaceSample | null {
  let nearest: FaceSample | null = null;
  for (const sample of region.face ?? [])
    if (!nearest || Math.abs(sample.t - t) < Math.abs(nearest.t - t)) nearest = sample;
  return nearest;
}

export const medianFaceH = (region: LayoutRegion): number => median((region.face ?? []).map(({ h }) => h));

/** The 9:16 box nearest to a wanted height that is neither too narrow nor larger than the rest framing. */
function fitSingle(doc: LayoutDoc, wantedH: number): { w: number; h: number } {
  const rest = restDims(doc, 'single');
  const widthPerHeight =
    doc.sourceWidth > 0 ? (doc.sourceHeight * SINGLE_RATIO) / doc.sourceWidth : SINGLE_RATIO;
  const h = Math.min(Math.max(wantedH, MIN_REGION_W / widthPerHeight), rest.h);
  const w = h * widthPerHeight;
  return w > rest.w ? { w: rest.w, h: rest.w / widthPerHeight } : { w, h };
}

/** The crop that a target asks for around this region's face, or null when no face can size it. */
export function faceSizedBox(doc: LayoutDoc, region: LayoutRegion, target: PunchTarget): FaceBox | null {
  const rest = restDims(doc, 'single');
  if (!hasFace(region) || rest.w === 0) return null;
  if ('amount' in target) {
    const amount = clampPunch(target.amount);
    return amount <= AT_REST
      ? { ...rest, anchor: CENTRED }
      : { ...fitSingle(doc, rest.h / amount), anchor: FACE_Y_IN_CROP };
  }
  if (target.faceHeights === null) return { ...rest, anchor: CENTRED };
  const faceH = medianFaceH(region);
  return faceH > 0 ? { ...fitSingle(doc, faceH * target.faceHeights), anchor: FACE_Y_IN_CROP } : null;
}

export const sameFraction = (a: number, b: number): boolean => Math.abs(a - b) <= 1e-6;

function sameFraming(a: LayoutRegion, b: LayoutRegion): boolean {
  return (
    sameFraction(a.w, b.w) &&
    sameFraction(a.h, b.h) &&
    a.keyframes.length === b.keyframes.length &&
    a.keyframes.every((key, i) => {
      const other = b.keyframes[i]!;
      return (
        sameFraction(key.x, other.x) &&
        sameFraction(key.y, other.y) &&
        sameFraction(key.w ?? a.w, other.w ?? b.w) &&
        sameFraction(key.h ?? a.h, other.h ?? b.h)
      );
    })
  );
}

/** Moves and resizes every keyframe to frame the face seen nearest to its time. */
export function placeOnFace(region: LayoutRegion, w: number, h: number, anchor: number): LayoutRegion {
  const keyframes = region.keyframes.map((keyframe) => {
    const face = faceAt(region, keyframe.t);
    return face
      ? { t: keyframe.t, ...insideFrame({ x: face.x - w / 2, y: face.y - anchor * h, w, h }) }
      : keyframe;
  });
  const placed = { ...region, w, h, keyframes };
  return sameFraming(placed, region) ? region : placed;
}
