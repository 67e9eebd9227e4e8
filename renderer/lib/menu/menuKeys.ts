import { type KeyPress, matchShortcut } from '../keys/matchShortcut.ts';
import type { ContextMenuItem } from './menuItem.ts';

/** These keys are handled by the focused element, so they aren't in the shortcut table. */
export const EXTRA_WINDOW_KEYS: readonly string[] = ['Delete', 'Backspace'];

type Items = readonly Pick<ContextMenuItem, 'disabled'>[];

type MenuKeyAction =
  | { kind: 'close' }
  | { kind: 'activate' }
  | { kind: 'move'; index: number }
  | { kind: 'swallow' }
  | { kind: 'pass' };

/** The next item that can be chosen, going round; null when none can. */
function nextEnabled(items: Items, from: number, step: 1 | -1): number | null {
  const count = items.length;
  for (let k = 1; k <= count; k++) {
    const index = (((from + step * k) % count) + count) % count;
    if (!items[index]?.disabled) return index;
  }
  return null;
}

export const firstEnabled = (items: Items): number | null => nextEnabled(items, -1, 1);

/** Where the arrows, Home and End lead; null for any other key. */
export function rovingIndex(key: string, current: number, items: Items): number | null {
  switch (key) {
    case 'ArrowDown':
      return nextEnabled(items, current, 1) ?? current;
    case 'ArrowUp':
      return nextEnabled(items, Math.max(0, current), -1) ?? current;
    case 'Home':
      return nextEnabled(items, items.length - 1, 1) ?? current;
    case 'End':
      return nextEnabled(items, 0, -1) ?? current;
    default:
      return null;
  }
}

export function actionFor(
  press: Pick<KeyPress, 'key'>,
  current: number,
  items: Items,
  shortcutId: string | null,
): MenuKeyAction {
  if (press.key === 'Escape' || press.key === 'Tab') return { kind: 'close' };
  if (press.key === 'Enter' || press.key === ' ') return { kind: 'activate' };
  const index = rovingIndex(press.key, current, items);
  if (index !== null) return { kind: 'move', index };
  return { kind: shortcutId !== null || EXTRA_WINDOW_KEYS.includes(press.key) ? 'swallow' : 'pass' };
}

export const menuKeyAction = (press: KeyPress, current: number, items: Items): MenuKeyAction =>
  actionFor(press, current, items, matchShortcut(press));
