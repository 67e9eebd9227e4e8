import type { BoxSize } from '../../shared/looks/placement.ts';
import { fitRevealBox, REVEAL_PICTURE_STYLE, revealCap } from '../../shared/looks/streetOverlays.ts';
import type { OverlayWatermark } from '../../shared/records/overlays.ts';
import { applyStyle } from '../lib/drawing/nodes.ts';

/** The picture once it has loaded, or nothing when it can't be shown. */
async function loadPicture(dataUrl: string): Promise<HTMLImageElement | undefined> {
  const picture = new Image();
  picture.src = dataUrl;
  try {
    await picture.decode();
    return picture;
  } catch {
    return undefined;
  }
}

export async function drawWatermark(
  box: HTMLElement,
  dataUrl: string,
  { opacity, scale = 1 }: Pick<OverlayWatermark, 'opacity' | 'scale'>,
): Promise<void> {
  const picture = await loadPicture(dataUrl);
  if (!picture) return;
  applyStyle(picture, { display: 'block', opacity, width: picture.naturalWidth * scale });
  box.append(picture);
}

/** Draws the reveal picture as large as its scale allows; answers the size it got. */
export async function drawReveal(
  box: HTMLElement,
  dataUrl: string,
  scale: number,
  playW: number,
  playH: number,
): Promise<BoxSize | undefined> {
  const picture = await loadPicture(dataUrl);
  if (!picture) return undefined;
  const cap = revealCap(scale);
  const size = fitRevealBox(picture.naturalWidth, picture.naturalHeight, cap.w * playW, cap.h * playH);
  if (!size) return undefined;
  applyStyle(picture, { ...REVEAL_PICTURE_STYLE, width: size.w, height: size.h });
  box.append(picture);
  return size;
}
