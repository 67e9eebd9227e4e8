import { placeMenu } from '../../lib/menu/placeMenu.ts';
import { swallowNextClick } from '../../lib/menu/swallowNextClick.ts';

/** Measures a box that was drawn hidden, places it at the point inside the window, and shows it. */
export function showAt(box: HTMLElement, x: number, y: number): void {
  const { left, top } = placeMenu(x, y, box.offsetWidth, box.offsetHeight, {
    width: window.innerWidth,
    height: window.innerHeight,
  });
  Object.assign(box.style, { left: `${left}px`, top: `${top}px`, visibility: 'visible' });
}

/** A press outside the box closes it and reaches nothing else. Answers how to stop listening. */
export function closeOnPressOutside(box: HTMLElement | null, close: () => void): () => void {
  const onPress = (event: MouseEvent) => {
    if (box?.contains(event.target as Node)) return;
    event.stopPropagation();
    // The second press of a double-click on what opened the box gets no further than this.
    if (event.type === 'pointerdown') return;
    event.preventDefault();
    if (event.button === 0) swallowNextClick(event.timeStamp);
    close();
  };
  const types = ['pointerdown', 'mousedown'] as const;
  for (const type of types) window.addEventListener(type, onPress, true);
  return () => {
    for (const type of types) window.removeEventListener(type, onPress, true);
  };
}

/** Also closes it when the window loses the focus, or what lies under the box moves. */
export function closeWhenLeft(box: HTMLElement | null, close: () => void): () => void {
  const stopPresses = closeOnPressOutside(box, close);
  const onScroll = ({ target }: Event) => {
    // A long name scrolls inside a field of the box itself.
    if (!(target instanceof Node && box?.contains(target))) close();
  };
  window.addEventListener('scroll', onScroll, true);
  window.addEventListener('blur', close);
  window.addEventListener('resize', close);
  return () => {
    stopPresses();
    window.removeEventListener('scroll', onScroll, true);
    window.removeEventListener('blur', close);
    window.removeEventListener('resize', close);
  };
}
