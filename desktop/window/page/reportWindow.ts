import type { PageHooks, PageSettings, Tell } from './tell.ts';

/** Tells the host of the window's focus, size and closing, and keeps the title that the host gave it. */
export function reportWindow(tell: Tell, settings: PageSettings): Pick<PageHooks, 'setTitle'> {
  const focus = () => tell({ kind: 'focus', focused: document.hasFocus() });
  addEventListener('focus', focus);
  addEventListener('blur', focus);
  const press = () => tell({ kind: 'press' });
  addEventListener('pointerdown', press, true);
  addEventListener('keydown', press, true);
  document.addEventListener('visibilitychange', () =>
    tell({ kind: 'visible', visible: document.visibilityState === 'visible' }),
  );
  let settled: ReturnType<typeof setTimeout>;
  addEventListener('resize', () => {
    clearTimeout(settled);
    const room = { width: screen.availWidth, height: screen.availHeight };
    settled = setTimeout(() => tell({ kind: 'size', room }), 100);
  });

  // Only the host names the window: the page's own titles are ignored.
  const title = Object.getOwnPropertyDescriptor(Document.prototype, 'title')!;
  let wanted = settings.title;
  const setTitle = (text: string) => {
    wanted = text;
    title.set?.call(document, text);
  };
  Object.defineProperty(document, 'title', { get: () => title.get?.call(document), set: () => {} });
  addEventListener('DOMContentLoaded', () => setTitle(wanted), true);

  // Makes closing a question that the host answers.
  addEventListener('beforeunload', (event) => event.preventDefault());

  tell({ kind: 'started' });
  focus();
  return { setTitle };
}
