type Modality = 'pointer' | 'keyboard';

const NAVIGATION_KEYS = new Set(['Tab', 'ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Home', 'End']);

/** How the user last moved through the interface: decides whether Space presses a button or plays. */
let last: Modality | null = null;
/** The modality before the latest change. */
let before: Modality | null = null;

const navKindOfKey = (key: string): 'keyboard' | null => (NAVIGATION_KEYS.has(key) ? 'keyboard' : null);
export const lastInput = (): Modality | null => last;

export function noteInput(kind: 'pointerdown' | 'keydown', key = ''): void {
  before = last;
  last = kind === 'pointerdown' ? 'pointer' : (navKindOfKey(key) ?? last);
  showRings();
}

/** Undoes the latest change, for a key that moved the playhead rather than the focus. */
export function restorePreviousInputModality(): void {
  last = before;
  showRings();
}

/** Hides the focus ring after a click; the browser would otherwise draw one at the next key press. */
function showRings(): void {
  globalThis.document?.documentElement?.toggleAttribute('data-by-pointer', last === 'pointer');
}

/** In the capture phase, so that handlers of the same press already see it. */
export function installInputModality(target: EventTarget): () => void {
  const onPointer = () => noteInput('pointerdown');
  const onKey = (event: Event) => noteInput('keydown', (event as KeyboardEvent).key);
  target.addEventListener('pointerdown', onPointer, true);
  target.addEventListener('keydown', onKey, true);
  return () => {
    globalThis.document?.documentElement?.removeAttribute('data-by-pointer');
    target.removeEventListener('pointerdown', onPointer, true);
    target.removeEventListener('keydown', onKey, true);
  };
}
