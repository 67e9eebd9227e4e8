import { useEffect, useRef, useState } from 'react';

const callbacks = new WeakMap<Element, () => void>();
let observer: IntersectionObserver | null = null;

/** One observer for all: a long list has hundreds of watched rows. */
const shared = (): IntersectionObserver => {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) if (isIntersecting) callbacks.get(target)?.();
    },
    { rootMargin: '200px' },
  );
  return observer;
};

/** True from the first time the element came near the visible part of the page. */
export function useSeen<E extends Element>(): [React.RefObject<E | null>, boolean] {
  const ref = useRef<E>(null);
  const [seen, setSeen] = useState(false);
  useEffect(() => {
    const element = ref.current;
    if (seen || !element) return;
    callbacks.set(element, () => setSeen(true));
    shared().observe(element);
    return () => shared().unobserve(element);
  }, [seen]);
  return [ref, seen];
}
