import { RENDER_H, RENDER_W } from '../../../../shared/looks/lookKeys.ts';
import { type BoxSize, measured, tiltedBox } from '../../../../shared/looks/placement.ts';

export const scaledBox = ({ w, h }: BoxSize, scale: number): BoxSize => ({ w: w * scale, h: h * scale });

/**
 * Tells the size that a title in a full-size layer would have at scale 1, in fractions of the frame. A resize that comes
 * from a new scale is not told: the scale follows from the size, and the two would chase each other.
 */
export function watchTitleBox(
  box: HTMLElement,
  read: () => { titleScale: number; tiltDeg?: number | undefined },
  onUnit: (unit: BoxSize | null) => void,
): () => void {
  let seenScale: number | null = null;
  const observer = new ResizeObserver(() => {
    const { titleScale, tiltDeg = 0 } = read();
    const isRescaled = seenScale !== null && seenScale !== titleScale;
    seenScale = titleScale;
    if (isRescaled) return;
    const { w, h } = tiltedBox(box.offsetWidth, box.offsetHeight, tiltDeg);
    const unit = scaledBox({ w: w / RENDER_W, h: h / RENDER_H }, 1 / titleScale);
    onUnit(measured(unit) ? unit : null);
  });
  observer.observe(box);
  return () => observer.disconnect();
}
