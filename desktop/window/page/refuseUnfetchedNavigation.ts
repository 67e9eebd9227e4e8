import type { Tell } from './tell.ts';

/**
 * The host's guard sees only documents that are fetched. "about:blank" or a "blob:" address would replace the page
 * unseen, and a link of another scheme would bring up the browser's own question.
 */
export function refuseUnfetchedNavigation(tell: Tell): void {
  const { navigation } = window as unknown as { navigation?: EventTarget };
  navigation?.addEventListener('navigate', (event) => {
    const { url } = (event as unknown as { destination: { url: string } }).destination;
    if (/^https?:/.test(url)) return;
    event.preventDefault();
    tell({ kind: 'navigation-refused', url });
  });
}
