import type { ContextMenuItem } from './menuItem.ts';
import { receiverSlot } from './receiverSlot.ts';

export interface MenuRequest {
  x: number;
  y: number;
  items: readonly ContextMenuItem[];
  onPick: (id: string) => void;
  /** Gets the focus back when the menu closes. */
  returnFocus: HTMLElement | null;
}

type MenuEvent = Pick<MouseEvent, 'clientX' | 'clientY' | 'buttons' | 'ctrlKey'>;

const PRIMARY_OR_MIDDLE = 1 | 4;
const menu = receiverSlot<MenuRequest>();
export const receiveMenus = menu.receive;

/** A Control-click on a Mac reports the primary button, and asks for the menu all the same. */
const isDragInFlight = ({ buttons, ctrlKey }: Pick<MouseEvent, 'buttons' | 'ctrlKey'>): boolean =>
  (buttons & PRIMARY_OR_MIDDLE) !== 0 && !ctrlKey;

/** True when the menu opens; the caller selects what was clicked only then. */
export function openContextMenu(
  event: MenuEvent,
  items: readonly ContextMenuItem[],
  onPick: (id: string) => void,
): boolean {
  if (!menu.isMounted() || items.length === 0 || isDragInFlight(event)) return false;
  const focused = document.activeElement;
  menu.send({
    x: event.clientX,
    y: event.clientY,
    items,
    onPick,
    returnFocus: focused instanceof HTMLElement ? focused : null,
  });
  return true;
}
