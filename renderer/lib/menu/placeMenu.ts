import { clamp } from '../../../shared/general/clamp.ts';

/** The least distance from the window's edges. */
const MENU_MARGIN = 6;

interface Size {
  width: number;
  height: number;
}

/** Opens away from the far edge when it would reach past it; a menu larger than the window starts at the margin. */
function startOf(pointer: number, size: number, windowSize: number): number {
  const start = pointer + size + MENU_MARGIN > windowSize ? pointer - size : pointer;
  return clamp(start, MENU_MARGIN, windowSize - size - MENU_MARGIN);
}

export const placeMenu = (x: number, y: number, width: number, height: number, window: Size) => ({
  left: startOf(x, width, window.width),
  top: startOf(y, height, window.height),
});
