/*
 * Pans the dock by dragging, and tells a tap of Space from a hold. Pressing Space over the body
 * arms the tool, a pointer press that counts as a pan gesture starts the drag, and releasing Space
 * disarms it and may report a tap. The handlers share the press through a ref, while the two
 * states only drive `data-hand`.
 */
import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { isPlainSpace, type SpacePress, spaceDown, spaceUp } from '../../lib/timeline/spaceTap.ts';
import { isPanGesture } from '../../lib/timeline/viewWindow.ts';
import { usePointerDrag } from '../controls/usePointerDrag.ts';

/** Props for the dock's body: the middle button pans it, and so does the primary one while Space is held. */
export function useHandTool(panByPx: (dx: number) => void, onTap: () => void) {
  const [armed, setArmed] = useState(false);
  const [panning, setPanning] = useState(false);
  const space = useRef<SpacePress | null>(null);
  const startDrag = usePointerDrag();

  function disarm(): void {
    space.current = null;
    setArmed(false);
  }
  const onBlur = useEffectEvent(disarm);
  const onKeyUp = useEffectEvent(({ key, timeStamp }: globalThis.KeyboardEvent) => {
    if (key !== ' ') return;
    if (spaceUp(space.current, timeStamp)) onTap();
    disarm();
  });
  // On the window, because Space may be released while the focus is elsewhere. After a blur the
  // keyup may not arrive at all, which would leave the tool armed.
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener('keyup', (event) => onKeyUp(event), { signal: listening.signal });
    window.addEventListener('blur', () => onBlur(), { signal: listening.signal });
    return () => listening.abort();
  }, []);

  return {
    'data-hand': panning ? 'closed' : armed ? 'open' : undefined,
    onPointerLeave: disarm,

    onKeyDown(event: KeyboardEvent<HTMLElement>): void {
      if (!isPlainSpace(event) || event.defaultPrevented || !event.currentTarget.matches(':hover')) return;
      event.preventDefault();
      space.current = spaceDown(space.current, event.timeStamp, event.repeat);
      setArmed(true);
    },

    // In the capture phase, so that no row has to know about the hand tool.
    onPointerDownCapture(event: PointerEvent<HTMLElement>): void {
      if (!isPanGesture(event, armed)) return;
      event.preventDefault();
      event.stopPropagation();
      // Notes on the press that it was used to pan, for `spaceUp` to see when the key is released.
      if (space.current) space.current = { ...space.current, panned: true };
      setPanning(true);
      // `dx` counts from the start of the drag, but `panByPx` wants steps: 10 and then 25 become
      // 10 and 15.
      let lastDx = 0;
      startDrag(event, {
        onMove({ dx }) {
          panByPx(dx - lastDx);
          lastDx = dx;
        },
        onFinish: () => setPanning(false),
      });
    },

    onContextMenuCapture(event: MouseEvent): void {
      if (!armed) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
