import { useEffect, useState } from 'react';
import type { LayoutBoxesProps } from './layoutBoxesProps.ts';

/** Whether the next press on the picture adds a person. Escape ends it. */
export function useAddingPerson({ video, addArmed, onAddPersonAt, onArmConsumed }: LayoutBoxesProps) {
  const [adding, setAdding] = useState(false);
  const isArmed = addArmed === true && onAddPersonAt !== undefined;

  useEffect(() => {
    if (!isArmed) return;
    video?.pause();
    setAdding(true);
    onArmConsumed?.();
  }, [isArmed, video, onArmConsumed]);

  useEffect(() => {
    if (!adding) return;
    const endOnEscape = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      // The page's own Escape would also clear the selection.
      event.preventDefault();
      event.stopImmediatePropagation();
      setAdding(false);
    };
    window.addEventListener('keydown', endOnEscape, true);
    return () => window.removeEventListener('keydown', endOnEscape, true);
  }, [adding]);

  return [adding, setAdding] as const;
}
