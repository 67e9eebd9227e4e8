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

/** Whether a pressed key is a menu entry's shortcut, such as "Shift+Command+S". */
function isAccelerator(accelerator: string, input: KeyInput, platform = process.platform): boolean {
  const parts = accelerator.toLowerCase().split('+');
  const key = parts.pop();
  const wanted = { control: false, meta: false, alt: false, shift: false };
  for (const part of parts) {
    const modifier = /^(commandorcontrol|cmdorctrl)$/.test(part)
      ? platform === 'darwin'
        ? 'meta'
        : 'control'
      : MODIFIERS[part];
    if (!modifier) return false;
    wanted[modifier] = true;
  }
  return (
    input.type === 'keyDown' &&
    !input.repeat &&
    (input.key.toLowerCase() === key || input.code.toLowerCase() === `key${key}`) &&
    (['control', 'meta', 'alt', 'shift'] as const).every((modifier) => input[modifier] === wanted[modifier])
  );
}

/** The entry that a pressed key stands for. The browser shows no menu of ours, so its keys are all people have. */
export function menuItemForKey(menu: readonly MenuItem[], input: KeyInput): MenuItem | null {
  for (const item of menu) {
    if (item.enabled === false) continue;
    if (item.accelerator && item.click && isAccelerator(item.accelerator, input)) return item;
    const inner = item.submenu && menuItemForKey(item.submenu, input);
    if (inner) return inner;
  }
  return null;
}
