import { type PointerEvent, useCallback } from 'react';
import { DRAG_SLOP_PX, type DragHandlers, isPlainPress } from '../../lib/pointer/pointerDrag.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';

/** A press on a block, which becomes a click or a drag. The dock doesn't scrub with it; other buttons are left alone. */
export function usePressGesture(): (press: PointerEvent, handlers: DragHandlers) => boolean {
  const startDrag = usePointerDrag();
  return useCallback(
    (press, handlers) => {
      if (!isPlainPress(press)) return false;
      press.stopPropagation();
      startDrag(press, { slop: DRAG_SLOP_PX, ...handlers });
      return true;
    },
    [startDrag],
  );
}
