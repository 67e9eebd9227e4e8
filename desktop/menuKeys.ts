import type { KeyInput, MenuItem } from './types.ts';

const MODIFIERS: Record<string, 'control' | 'meta' | 'alt' | 'shift'> = {
  ctrl: 'control',
  control: 'control',
  cmd: 'meta',
  command: 'meta',
  meta: 'meta',
  alt: 'alt',
  option: 'alt',
  shift: 'shift',
};

/** A menu entry's shortcut, taken apart: the key in small letters, and which modifiers are held with it. */
export type Shortcut = Pick<KeyInput, 'key' | 'control' | 'meta' | 'alt' | 'shift'>;

/** The keys of an accelerator such as "Shift+Command+S"; null when it names an unknown modifier. */
function shortcutOf(accelerator: string, platform = process.platform): Shortcut | null {
  const parts = accelerator.toLowerCase().split('+');
  const wanted = { key: parts.pop()!, control: false, meta: false, alt: false, shift: false };
  for (const part of parts) {
    const modifier = /^(commandorcontrol|cmdorctrl)$/.test(part)
      ? platform === 'darwin'
        ? 'meta'
        : 'control'
      : MODIFIERS[part];
    if (!modifier) return null;
    wanted[modifier] = true;
  }
  return wanted;
}

/** Whether a pressed key is the shortcut. Its text runs in the page as well, so it uses nothing from outside itself. */
export function isPressed(shortcut: Shortcut, { type, key, code, repeat, ...held }: KeyInput): boolean {
  // On a layout that types no Latin letters the key's place counts.
  const name = /^[a-z]$/i.test(key) ? key : (/^Key([A-Z])$/.exec(code)?.[1] ?? key);
  return (
    type === 'keyDown' &&
    !repeat &&
    name.toLowerCase() === shortcut.key &&
    (['control', 'meta', 'alt', 'shift'] as const).every((modifier) => held[modifier] === shortcut[modifier])
  );
}

/** The shortcuts of every entry that does something. */
export const menuShortcuts = (menu: readonly MenuItem[]): Shortcut[] =>
  menu.flatMap(({ accelerator, click, submenu = [] }) => {
    const own = accelerator && click ? shortcutOf(accelerator) : null;
    return [...(own ? [own] : []), ...menuShortcuts(submenu)];
  });

/** The entry that a pressed key stands for. The browser shows no menu of ours, so its keys are all people have. */
export function menuItemForKey(menu: readonly MenuItem[], input: KeyInput): MenuItem | null {
  for (const item of menu) {
    if (item.enabled === false) continue;
    const shortcut = item.accelerator && item.click ? shortcutOf(item.accelerator) : null;
    if (shortcut && isPressed(shortcut, input)) return item;
    const inner = item.submenu && menuItemForKey(item.submenu, input);
    if (inner) return inner;
  }
  return null;
}
