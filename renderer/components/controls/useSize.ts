/*
 * Measures an element through a callback ref that owns a ResizeObserver and puts the measured size
 * into state.
 */
import { type RefCallback, useCallback, useState } from 'react';

interface Size {
  width: number;
  height: number;
}

/** An element's content size in pixels; 0 by 0 until it is on screen. */
export function useSize<E extends Element>(): [RefCallback<E>, Size] {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  const ref = useCallback((element: E) => {
    const observer = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect;
      // Handing back the known object lets React skip the render; a new object with equal numbers
      // would count as a change.
      setSize((known) => (known.width === width && known.height === height ? known : { width, height }));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [ref, size];
}
