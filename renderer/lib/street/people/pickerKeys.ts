import { rovingIndex } from '../../menu/menuKeys.ts';

type PickerKeyAction =
  | { kind: 'pass' | 'back' | 'submit' | 'type' | 'close' | 'activate' | 'swallow' }
  | { kind: 'move'; index: number };

/** What a key does in the person picker; `naming` while its name field is open. */
export function pickerKeyAction(key: string, naming: boolean, index: number, count: number): PickerKeyAction {
  if (key === 'Tab') return { kind: 'pass' };
  if (key === 'Escape') return { kind: naming ? 'back' : 'close' };
  if (naming) return { kind: key === 'Enter' ? 'submit' : 'type' };
  if (key === 'Enter' || key === ' ') return { kind: 'activate' };
  const to = count > 0 ? rovingIndex(key, index, Array(count).fill({})) : null;
  return to === null ? { kind: 'swallow' } : { kind: 'move', index: to };
}
