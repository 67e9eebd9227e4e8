import type { BrowserPage } from '../browser/windowBrowser.ts';
import type { NavigationKind } from '../types.ts';

/** What decides over each document that the page, or a frame in it, wants to go to. */
type AllowNavigation = (kind: NavigationKind, url: string) => boolean;

/** Holds every navigation until it is allowed; a refused one leaves the page as it is. */
export function guardNavigation({ session, targetId }: BrowserPage, allow: AllowNavigation): void {
  session.on('Fetch.requestPaused', ({ requestId, request, frameId, redirectedRequestId }) => {
    const kind = redirectedRequestId
      ? 'will-redirect'
      : frameId === targetId
        ? 'will-navigate'
        : 'will-frame-navigate';
    if (allow(kind, request.url)) session.tell('Fetch.continueRequest', { requestId });
    // "Aborted" is the one reason that shows no error page.
    else session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
  });
  session.tell('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
}
