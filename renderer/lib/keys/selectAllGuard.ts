import { isTypingTarget } from './ignoredKeys.ts';

/** Keeps the select-all keys from marking the whole page; in a text field they work as ever. */
export function installSelectAllGuard(target: Window, mac: boolean): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, shiftKey, altKey, metaKey, ctrlKey } = event;
    const chord = mac ? metaKey && !ctrlKey : ctrlKey && !metaKey;
    if (key.toLowerCase() !== 'a' || shiftKey || altKey || !chord) return;
    if (!isTypingTarget(target.document.activeElement)) event.preventDefault();
  };
  target.addEventListener('keydown', onKeyDown, true);
  return () => target.removeEventListener('keydown', onKeyDown, true);
}
