import { type RefCallback, useCallback, useState } from 'react';

/** Whether any part of an element is on screen, and not scrolled out of its box. */
export function useInSight<E extends Element>(): [RefCallback<E>, boolean] {
  const [isInSight, setInSight] = useState(false);
  const ref = useCallback((element: E) => {
    const observer = new IntersectionObserver((entries) => setInSight(entries.at(-1)!.isIntersecting));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [ref, isInSight];
}
