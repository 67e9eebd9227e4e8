import './client.ts';
import { createPageBridge } from './pageBridge.ts';

/** What the desktop shell publishes in each page before any script of it runs. */
interface DesktopPage {
  desktopSend(text: string): void;
  desktopReceive: (text: string) => void;
  desktopPathForFile(file: File): string;
}

function fromBase64(text: string): ArrayBuffer {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < binary.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes.buffer;
}

const desktop = window as unknown as DesktopPage;
const { bridge, receive } = createPageBridge({
  send: (text) => desktop.desktopSend(text),
  pathForFile: (file) => desktop.desktopPathForFile(file),
  fromBase64,
  reportError: (error) => window.reportError(error),
});
desktop.desktopReceive = receive;
Object.defineProperty(window, 'lumvex', { value: bridge, enumerable: true });
