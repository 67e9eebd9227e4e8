import type { Tell } from './tell.ts';

/** Links and scripts that ask for a new window only tell the host; no window ever appears. */
export function refuseNewWindows(tell: Tell): void {
  window.open = (url) => {
    tell({ kind: 'new-window', url: new URL(url ?? 'about:blank', document.baseURI).href });
    return null;
  };
  const follow = (event: MouseEvent) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link?.href || event.defaultPrevented || event.button > 1) return;
    const sameWindow = ['', '_self', '_top', '_parent'].includes(link.target);
    const otherWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (sameWindow && !otherWindow) return;
    event.preventDefault();
    tell({ kind: 'new-window', url: link.href });
  };
  addEventListener('click', follow);
  addEventListener('auxclick', follow);
}
