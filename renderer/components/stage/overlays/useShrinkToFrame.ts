import { type RefObject, useLayoutEffect } from 'react';
import { RENDER_H, RENDER_W } from '../../../../shared/looks/lookKeys.ts';
import { shrinkToFrame, tiltedBox } from '../../../../shared/looks/placement.ts';

/** Shrinks the box inside `wrapper` when its text is too long for the frame, as the export does. */
export function useShrinkToFrame(wrapper: RefObject<HTMLElement | null>, tiltDeg: number, on: boolean): void {
  useLayoutEffect(() => {
    const box = wrapper.current?.firstElementChild;
    if (!(box instanceof HTMLElement)) return;
    const size = () => `${box.offsetWidth} ${box.offsetHeight}`;
    let fitted = '';
    const shrink = () => {
      box.style.zoom = '';
      const { w, h } = tiltedBox(box.offsetWidth, box.offsetHeight, tiltDeg);
      const zoom = shrinkToFrame({ w: w / RENDER_W, h: h / RENDER_H }, RENDER_W / RENDER_H);
      if (on && zoom < 1) box.style.zoom = `${zoom}`;
      fitted = size();
    };
    shrink();
    // A font that arrives, or typing, resizes the box without a render. Resizing it inside the observer's own
    // callback would be reported as an error.
    let frame = 0;
    const observer = new ResizeObserver(() => {
      if (size() !== fitted) frame = requestAnimationFrame(shrink);
    });
    observer.observe(box);
    return () => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  });
}
