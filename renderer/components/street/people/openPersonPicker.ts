import { receiverSlot } from '../../../lib/menu/receiverSlot.ts';

interface PersonPickerRequest {
  x: number;
  y: number;
  title: string;
  /** Who it is now. */
  current: string | null;
  exclude?: readonly string[];
  allowNobody?: boolean;
  /** True by default. */
  allowNew?: boolean;
  /** Null for nobody. */
  onPick(personId: string | null): void;
  /** Takes a typed name; without it a person of that name is made and picked. */
  onNew?(name: string): void;
}

export type OpenedPicker = PersonPickerRequest & { returnFocus: Element | null };

const picker = receiverSlot<OpenedPicker>();
export const receivePersonPickers = picker.receive;

/** False when no picker is mounted to show it. */
export function openPersonPicker(request: PersonPickerRequest): boolean {
  if (!picker.isMounted()) return false;
  const returnFocus = document.activeElement;
  // Later: the event or menu that opens it would take the focus back, or count as a press outside.
  setTimeout(() => picker.send({ ...request, returnFocus }));
  return true;
}
