/** Takes away what belongs to a browser and not to an application: its keys, its zoom, its menu, its drops. */
export function quietBrowser(): void {
  const isEditable = (target: EventTarget | undefined) =>
    target instanceof HTMLElement &&
    (target.isContentEditable || target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement);

  /** Runs after every listener of the page, which so sees an untouched event. */
  const preventLast = (type: string, isBrowsers: (event: never) => boolean) =>
    addEventListener(
      type,
      (event) => {
        if (!isBrowsers(event as never)) return;
        const prevent = () => event.preventDefault();
        addEventListener(type, prevent, { once: true });
        setTimeout(() => removeEventListener(type, prevent));
      },
      true,
    );

  preventLast('keydown', (event: KeyboardEvent) => {
    if (/^F[1-7]$/.test(event.key)) return true;
    if (event.altKey) return ['ArrowLeft', 'ArrowRight', 'Home'].includes(event.key);
    return (
      (event.ctrlKey || event.metaKey) &&
      /^(Key[DEFGHJKLNOPRSTUW]|Digit\d|Minus|Equal|Numpad.*)$/.test(event.code)
    );
  });
  preventLast('contextmenu', (event: MouseEvent) => !isEditable(event.composedPath()[0]));

  // A listener that is always there would make every scrolling wait for the page.
  const stopZoom = (event: WheelEvent) => event.ctrlKey && event.preventDefault();
  addEventListener('keydown', (event) => {
    if (event.key === 'Control') addEventListener('wheel', stopZoom, { passive: false });
  });
  addEventListener('keyup', (event) => {
    if (event.key === 'Control') removeEventListener('wheel', stopZoom);
  });

  const keepPage = (event: DragEvent) => {
    const isText = !event.dataTransfer?.types.some((type) => type === 'Files' || type === 'text/uri-list');
    if (event.defaultPrevented || (isText && isEditable(event.composedPath()[0]))) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
  };
  addEventListener('dragover', keepPage);
  addEventListener('drop', keepPage);
}
