import type { PageSettings } from './tell.ts';

/** Takes away what belongs to a browser and not to an application: its keys, its zoom, its menu, its drops. */
export function quietBrowser({ devTools }: PageSettings): void {
  const isEditable = (target: EventTarget | undefined) =>
    target instanceof HTMLElement &&
    (target.isContentEditable || target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement);

  /** Acts after every listener of the page, which so sees an untouched event. */
  const atLast = <K extends keyof WindowEventMap>(type: K, act: (event: WindowEventMap[K]) => void) =>
    addEventListener(
      type,
      (event) => {
        const last = () => act(event);
        addEventListener(type, last, { once: true });
        setTimeout(() => removeEventListener(type, last));
      },
      true,
    );

  const isBrowserKey = ({ key, code, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent) => {
    const command = ctrlKey || metaKey;
    if (/^F[1-7]$/.test(key) || (shiftKey && key === 'Escape')) return true;
    if (!devTools && (key === 'F12' || (command && shiftKey && /^Key[CI]$/.test(code)))) return true;
    if (altKey) return ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
    return command && /^(Key[DEFGHJKLNOPRSTUW]|Digit\d|Minus|Equal|Numpad.*)$/.test(code);
  };
  atLast('keydown', (event) => {
    if (isBrowserKey(event)) event.preventDefault();
  });
  atLast('contextmenu', (event) => {
    if (!isEditable(event.composedPath()[0])) event.preventDefault();
  });

  // A listener that is always there would make every scrolling wait for the page.
  const stopZoom = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
  addEventListener('keydown', (event) => {
    if (event.key === 'Control') addEventListener('wheel', stopZoom, { passive: false });
  });
  addEventListener('keyup', (event) => {
    if (event.key === 'Control') removeEventListener('wheel', stopZoom);
  });

  /** A file or link let go over the window must not replace the page. */
  const keepPage = (event: DragEvent) => {
    const isText = !event.dataTransfer?.types.some((type) => type === 'Files' || type === 'text/uri-list');
    if (event.defaultPrevented || (isText && isEditable(event.composedPath()[0]))) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
  };
  atLast('dragover', keepPage);
  atLast('drop', keepPage);
}
