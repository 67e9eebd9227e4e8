/*
 * Joins the page's bridge to the functions that the desktop shell left on `window`, and publishes
 * the result there for the page's scripts.
 */
import './client.ts';
import { createPageBridge } from './pageBridge.ts';

/** What the desktop shell publishes in each page before any script of it runs. */
interface DesktopPage {
  desktopSend(text: string): void;
  desktopReceive: (text: string) => void;
  desktopPathForFile(file: File): string;
}

async function takeBytes(address: string): Promise<ArrayBuffer> {
  const response = await fetch(address, { credentials: 'include' });
  // `fetch` does not reject on an error status, and the error page's bytes would pass for the
  // answer.
  if (!response.ok) throw new Error(`The answer could not be fetched (${response.status}).`);
  return response.arrayBuffer();
}

const desktop = window as unknown as DesktopPage;
const { bridge, extras, receive } = createPageBridge({
  send: (text) => desktop.desktopSend(text),
  pathForFile: (file) => desktop.desktopPathForFile(file),
  takeBytes,
  reportError: (error) => window.reportError(error),
});
desktop.desktopReceive = receive;
// Defined without `writable`, so no later script can put another object in its place.
Object.defineProperty(window, 'lumvex', { value: bridge, enumerable: true });
Object.defineProperty(window, 'lumvexExtras', { value: extras });
