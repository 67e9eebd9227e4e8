/** What a press and a later move have in common, in the DOM's events and in React's. */
type PointerState = Pick<
  PointerEvent,
  'pointerId' | 'clientX' | 'clientY' | 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'
>;

export interface PointerPress extends PointerState {
  currentTarget: EventTarget | null;
}

/** Where the pointer is, and which modifier keys are down. */
export interface DragPoint extends Omit<PointerState, 'pointerId'> {
  /** Pixels from the press. */
  dx: number;
  dy: number;
}

export interface DragHandlers {
  /** The press is a drag once the pointer is further than this from it on either axis. By default any move will do. */
  slop?: number;
  /** Only travel along this axis counts towards the slop. */
  axis?: 'x' | 'y';
  /** Once, before the first `onMove`. */
  onStart?(point: DragPoint): void;
  onMove?(point: DragPoint): void;
  /** Released after a drag. */
  onEnd?(point: DragPoint): void;
  /** Released within the slop. */
  onClick?(point: DragPoint): void;
  /**
   * Escape, a pointer that the system took away, or the returned function. Without this handler Escape
   * is left to the page, and an interrupted drag ends where it last stood.
   */
  onCancel?(): void;
  /** Last of all, on every way out. */
  onFinish?(): void;
}

/** Hands wobble: a press that stays within this many pixels is a click. */
export const DRAG_SLOP_PX = 5;

/** The primary button. With Control it asks for the menu on a Mac. */
export const isPlainPress = ({ button, ctrlKey }: Pick<MouseEvent, 'button' | 'ctrlKey'>): boolean =>
  button === 0 && !ctrlKey;

/** Follows a pressed pointer wherever it goes, until it is released. Returns the way to interrupt it. */
export function startPointerDrag(press: PointerPress, handlers: DragHandlers): () => void {
  const { slop = 0, axis } = handlers;
  // React clears `currentTarget` once its handler has returned.
  const element = press.currentTarget as Element | null;
  const listening = new AbortController();
  const pointAt = ({ clientX, clientY, shiftKey, altKey, ctrlKey, metaKey }: PointerState): DragPoint => {
    const travel = { dx: clientX - press.clientX, dy: clientY - press.clientY };
    return { clientX, clientY, shiftKey, altKey, ctrlKey, metaKey, ...travel };
  };
  /** Null until the slop is crossed. */
  let last: DragPoint | null = null;

  const finish = (outcome: () => void) => {
    if (listening.signal.aborted) return;
    listening.abort();
    if (element?.hasPointerCapture(press.pointerId)) element.releasePointerCapture(press.pointerId);
    try {
      outcome();
    } finally {
      handlers.onFinish?.();
    }
  };
  const interrupt = () =>
    finish(() => {
      if (handlers.onCancel) handlers.onCancel();
      else if (last) handlers.onEnd?.(last);
    });

  const move = (event: PointerEvent) => {
    const point = pointAt(event);
    const starts = last === null;
    const travel = Math.max(axis === 'y' ? 0 : Math.abs(point.dx), axis === 'x' ? 0 : Math.abs(point.dy));
    if (starts && travel <= slop) return;
    last = point;
    if (starts) {
      // Not at the press: a captured pointer's clicks and double clicks no longer reach the element's children.
      if (element?.isConnected) element.setPointerCapture(press.pointerId);
      handlers.onStart?.(point);
    }
    if (!listening.signal.aborted) handlers.onMove?.(point);
  };
  const release = (event: PointerEvent) =>
    finish(() => (last ? handlers.onEnd?.(pointAt(event)) : handlers.onClick?.(pointAt(event))));
  const cancelOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    // The page's own Escape would also clear the selection.
    event.preventDefault();
    event.stopImmediatePropagation();
    interrupt();
  };

  const options = { capture: true, signal: listening.signal };
  const listen = (type: 'pointermove' | 'pointerup' | 'pointercancel', act: (event: PointerEvent) => void) =>
    window.addEventListener(type, (event) => event.pointerId === press.pointerId && act(event), options);
  listen('pointermove', move);
  listen('pointerup', release);
  listen('pointercancel', interrupt);
  if (handlers.onCancel) window.addEventListener('keydown', cancelOnEscape, options);
  return interrupt;
}
