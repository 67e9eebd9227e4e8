// Small pictures of faces, taken from the stage's player as it shows them and kept while the page lives.
import { regionRectAt } from '../../../../shared/framing/rectAt.ts';
import { isWholeShot } from '../../../../shared/framing/tracks.ts';
import { createChanges } from '../../../../shared/general/changes.ts';
import { clamp } from '../../../../shared/general/clamp.ts';
import type { LayoutDoc, LayoutRegion } from '../../../../shared/records/framing.ts';
import { faceAt } from '../../framing/faceBox.ts';
import { segmentHolding } from '../framing/streetDoc.ts';

const THUMB_PX = 72;
const THUMB_REFRESH_MS = 10_000;
const THUMB_CHECK_MS = 250;
const SIDE_IN_FACES = 1.8;

/** A square in whole pixels of the video. */
interface ThumbCrop {
  sx: number;
  sy: number;
  sw: number;
  sh: number;
}

const images = new Map<string, HTMLCanvasElement>();
const attempts = new Map<string, number>();
const changes = createChanges();

export const thumbKey = (sourceId: string, track: number): string => `${sourceId}:${track}`;
export const faceThumb = (key: string): HTMLCanvasElement | null => images.get(key) ?? null;
export const subscribeThumbs = changes.subscribe;

/** Around the face; where none was measured, the top of the framing box. */
export function thumbCrop(region: LayoutRegion, t: number, width: number, height: number): ThumbCrop {
  const [face, box] = [faceAt(region, t), regionRectAt(region, t)];
  const wanted = face ? face.h * height * SIDE_IN_FACES : box.w * width;
  const x = (face ? face.x : box.x + box.w / 2) * width;
  const y = face ? face.y * height : box.y * height + 0.6 * wanted;
  const side = clamp(wanted, 1, Math.min(width, height));
  return {
    sx: Math.round(clamp(x - side / 2, 0, width - side)),
    sy: Math.round(clamp(y - side / 2, 0, height - side)),
    sw: Math.round(side),
    sh: Math.round(side),
  };
}

const needsThumb = (key: string, nowMs: number): boolean =>
  nowMs - (attempts.get(key) ?? Number.NEGATIVE_INFINITY) > THUMB_REFRESH_MS;

export const thumbCheckDue = (nowMs: number, checkedMs: number, playing: boolean): boolean =>
  !playing || nowMs - checkedMs >= THUMB_CHECK_MS;

function captureThumb(key: string, video: HTMLVideoElement, crop: ThumbCrop, nowMs: number): void {
  // Noted first, so that a frame which can't be drawn isn't tried again on every frame.
  attempts.set(key, nowMs);
  const image = Object.assign(document.createElement('canvas'), { width: THUMB_PX, height: THUMB_PX });
  try {
    image.getContext('2d')!.drawImage(video, crop.sx, crop.sy, crop.sw, crop.sh, 0, 0, THUMB_PX, THUMB_PX);
  } catch {
    return;
  }
  images.set(key, image);
  changes.notify();
}

/** Takes the picture of the person whom the framing shows alone at this second, unless theirs is fresh. */
export function captureFramedFace(
  sourceId: string,
  doc: LayoutDoc,
  video: HTMLVideoElement,
  sourceSec: number,
  nowMs: number,
): void {
  const segment = segmentHolding(doc, sourceSec);
  const region = segment?.layout === 'single' && segment.regions[0];
  if (!region || isWholeShot(region.track)) return;
  const key = thumbKey(sourceId, region.track);
  if (needsThumb(key, nowMs))
    captureThumb(key, video, thumbCrop(region, sourceSec, video.videoWidth, video.videoHeight), nowMs);
}
