import { useCallback, useEffect, useRef } from 'react';
import { startPointerDrag } from '../../lib/pointer/pointerDrag.ts';

/** `startPointerDrag` for a component: one drag at a time, interrupted when the component goes. */
export function usePointerDrag(): typeof startPointerDrag {
  const interrupt = useRef<(() => void) | null>(null);
  useEffect(() => () => interrupt.current?.(), []);
  return useCallback((press, handlers) => {
    interrupt.current?.();
    interrupt.current = startPointerDrag(press, handlers);
    return interrupt.current;
  }, []);
}
