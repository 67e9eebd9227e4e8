import type { BoxSize } from '../../shared/looks/placement.ts';
import { fitRevealBox, revealCap } from '../../shared/looks/streetOverlays.ts';
import type { OverlayWatermark } from '../../shared/records/overlays.ts';
import { applyStyle } from './nodes.ts';

/** A shadow ends one and a half times its blur away. */
export const REVEAL_SHADOW = { css: '0 24px 80px rgba(0,0,0,.45)', reach: 24 + 1.5 * 80 };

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
  applyStyle(picture, {
    display: 'block',
    width: size.w,
    height: size.h,
    borderRadius: 18,
    boxShadow: REVEAL_SHADOW.css,
  });
  box.append(picture);
  return size;
}
