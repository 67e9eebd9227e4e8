import { type KeyPress, matchShortcut } from './matchShortcut.ts';

/** The open dialogs that block the editor's keys. */
export interface OpenModals {
  confirm: boolean;
  shortcuts: boolean;
  schedule: boolean;
  /** A dialog of the current mode's own. */
  ofMode: boolean;
  export: boolean;
}

/** Only the sheet's own key reaches the editor, to close the sheet. */
export function modalHoldsKeys(open: OpenModals, shortcutId: string | null = null): boolean {
  const { shortcuts, ...others } = open;
  const other = Object.values(others).includes(true);
  return other || (shortcuts && shortcutId !== 'shortcuts');
}

/** On the screens beside the editor, Escape leads back; true when it left. */
export function handleScreenKey(
  press: KeyPress & Pick<KeyboardEvent, 'preventDefault'>,
  leave: () => void,
  open: OpenModals,
): boolean {
  const id = matchShortcut(press);
  if (id !== 'clear-selection' || modalHoldsKeys(open, id)) return false;
  press.preventDefault();
  leave();
  return true;
}
