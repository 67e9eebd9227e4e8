import type { isPressed } from '../../menuKeys.ts';
import type { KeyInput } from '../../types.ts';
import type { PageSettings, Tell } from './tell.ts';

/**
 * Keeps the menu's shortcuts from the page, and tells the host of them. The page has their list: it must know at once,
 * and a question to the host would stop it for as long as a silent drive holds its connections.
 */
export function keepKeys({ shortcuts }: PageSettings, tell: Tell, isShortcut: typeof isPressed): void {
  addEventListener(
    'keydown',
    (event) => {
      if (!event.isTrusted || event.getModifierState('AltGraph')) return;
      const input: KeyInput = {
        type: 'keyDown',
        key: event.key,
        code: event.code,
        repeat: event.repeat,
        control: event.ctrlKey,
        meta: event.metaKey,
        alt: event.altKey,
        shift: event.shiftKey,
      };
      if (!shortcuts.some((shortcut) => isShortcut(shortcut, input))) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      tell({ kind: 'key', input });
    },
    true,
  );
}
