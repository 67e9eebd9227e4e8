import type { CancellableEvent, DesktopWindow, NavigationKind } from '../../desktop/types.ts';

/** The app's own page: one document of the installed page, or any of a development address. */
export interface AppDocument {
  kind: 'installed' | 'dev';
  url: string;
}

export const installedDocument = (url: string): AppDocument => ({ kind: 'installed', url });
export const devDocument = (url: string): AppDocument => ({ kind: 'dev', url });

/** The percent-decoded path, or null when it can't be decoded. */
function decodedPath(url: URL): string | null {
  try {
    return decodeURIComponent(url.pathname);
  } catch {
    return null;
  }
}

export function isAppDocument(target: string, document: AppDocument): boolean {
  if (!URL.canParse(target) || !URL.canParse(document.url)) return false;
  const [to, own] = [new URL(target), new URL(document.url)];
  if (own.origin === 'null' || to.protocol !== own.protocol || to.origin !== own.origin) return false;
  if (document.kind === 'dev') return true;
  const path = decodedPath(to);
  return path !== null && path === decodedPath(own);
}

type ForeignNavigation = (url: string, kind: NavigationKind) => void;

/** Keeps a page from leaving the app's own document. */
export const blockForeignNavigation = (
  window: Pick<DesktopWindow, 'on'>,
  document: AppDocument,
  report?: ForeignNavigation,
) =>
  window.on('navigate', (event: CancellableEvent, kind, url) => {
    if (isAppDocument(url, document)) return;
    event.preventDefault();
    report?.(url, kind);
  });
