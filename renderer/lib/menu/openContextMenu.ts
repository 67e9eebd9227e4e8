import type { ContextMenuItem } from './menuItem.ts';

export interface MenuRequest {
  x: number;
  y: number;
  items: readonly ContextMenuItem[];
  onPick: (id: string) => void;
  /** Gets the focus back when the menu closes. */
  returnFocus: HTMLElement | null;
}

type Receiver = (request: MenuRequest) => void;
type MenuEvent = Pick<MouseEvent, 'clientX' | 'clientY' | 'buttons' | 'ctrlKey'>;

const PRIMARY_OR_MIDDLE = 1 | 4;
let receiver: Receiver | null = null;

/** Registers the mounted context menu. Unregistering does nothing if another has replaced it. */
export function receiveMenus(receive: Receiver): () => void {
  receiver = receive;
  return () => {
    if (receiver === receive) receiver = null;
  };
}

/** A Control-click on a Mac reports the primary button, and asks for the menu all the same. */
export const isDragInFlight = ({ buttons, ctrlKey }: Pick<MouseEvent, 'buttons' | 'ctrlKey'>): boolean =>
  (buttons & PRIMARY_OR_MIDDLE) !== 0 && !ctrlKey;

/** True when the menu opens; the caller selects what was clicked only then. */
export function openContextMenu(
  event: MenuEvent,
  items: readonly ContextMenuItem[],
  onPick: (id: string) => void,
): boolean {
  if (!receiver || items.length === 0 || isDragInFlight(event)) return false;
  const focused = document.activeElement;
  receiver({
    x: event.clientX,
    y: event.clientY,
    items,
    onPick,
    returnFocus: focused instanceof HTMLElement ? focused : null,
  });
  return true;
}
