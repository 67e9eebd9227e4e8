import type { ProjectMode } from '../../../shared/records/projectFile.ts';
import { isMac } from './isMac.ts';
import { SHORTCUTS, type ShortcutBinding } from './shortcuts.ts';

export type KeyPress = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

function matches(binding: ShortcutBinding, press: KeyPress, mac: boolean): boolean {
  const { keys, modifier, shift } = binding;
  if (press.altKey || !keys.some((key) => key.toLowerCase() === press.key.toLowerCase())) return false;
  const [command, other] = mac ? [press.metaKey, press.ctrlKey] : [press.ctrlKey, press.metaKey];
  if (other || command !== (modifier === 'mod')) return false;
  return shift === 'either' || shift === press.shiftKey;
}

/** The action that a key means in a mode, or without one in any mode; null for a key that means nothing. */
export const matchShortcutFor = (press: KeyPress, mac: boolean, mode?: ProjectMode): string | null =>
  SHORTCUTS.find(
    ({ binding, modes }) => (!mode || modes.includes(mode)) && binding && matches(binding, press, mac),
  )?.id ?? null;

export const matchShortcut = (press: KeyPress, mode?: ProjectMode): string | null =>
  matchShortcutFor(press, isMac, mode);
