import { type KeyPress, matchShortcut } from '../keys/matchShortcut.ts';

/** What an open inline row does with a key; "swallow" keeps the editor behind it from acting. */
export function inlineRowKeyAction(
  press: KeyPress,
  { typing, inRowControl }: { typing: boolean; inRowControl: boolean },
): 'close' | 'swallow' | 'pass' {
  if (press.key === 'Escape') return 'close';
  if (typing || (inRowControl && (press.key === 'Enter' || press.key === ' '))) return 'pass';
  return press.key === 'Delete' || press.key === 'Backspace' || matchShortcut(press) ? 'swallow' : 'pass';
}
