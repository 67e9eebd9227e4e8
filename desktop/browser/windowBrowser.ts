import { spawn } from 'node:child_process';
import type { WaitingPage } from '../server/localServer.ts';
import type { GraphicsDevice } from '../types.ts';
import { type BrowserSettings, browserArguments } from './browserArguments.ts';
import type { DebugSession } from './debugPipe.ts';
import { type Browser, isRoot, startBrowser } from './startBrowser.ts';

/** A page in an application window of its own. */
export interface BrowserPage {
  readonly session: DebugSession;
  /** The conversation with the browser as a whole. */
  readonly browser: DebugSession;
  readonly targetId: string;
  readonly pid: number;
  /** Shows the first document, for which the window has waited since it opened. */
  loadFirst(url: string): void;
  /** Settles when the page's window has closed. */
  readonly gone: Promise<void>;
}

export interface WindowWanted {
  width: number;
  height: number;
  webSecurity: boolean;
}

type Taker = { resolve(page: BrowserPage): void; reject(error: Error): void };

export interface WindowBrowser {
  readonly exited: Promise<unknown>;
  readonly version: Promise<{ name: string; version: string }>;
  graphicsDevice(): Promise<GraphicsDevice | null>;
  openPage(wanted: WindowWanted): Promise<BrowserPage>;
  close(): Promise<void>;
  kill(): void;
}

/** Turns the browser's last error output into a message for the user. */
function whyEnded(said: string): string {
  if (/missing x server|cannot open display|failed to connect to wayland/i.test(said))
    return 'There is no screen to open the window on. Start it from within a desktop session.';
  const lastLine = said.trim().split('\n').at(-1) ?? '';
  return `The browser ended before it showed a window. ${lastLine}`.trim();
}

/**
 * One run of the browser that shows the windows. It opens a first, empty window by itself: that is the slowest step of
 * a start, so it runs beside everything else.
 */
export function createWindowBrowser(
  program: string,
  settings: BrowserSettings,
  first: WindowWanted,
  createWaitingPage: () => WaitingPage,
): WindowBrowser {
  /** Where each window waits for its first document. */
  const waitingPages = new Map<string, WaitingPage>();
  const withWindow = ({ width, height }: WindowWanted): BrowserSettings => {
    const page = createWaitingPage();
    waitingPages.set(page.url, page);
    return { ...settings, window: { url: page.url, width, height } };
  };
  const browser: Browser = startBrowser(program, withWindow(first));
  const { pipe } = browser;
  const spare: BrowserPage[] = [];
  const takers: Taker[] = [];
  let ended: Error | null = null;

  pipe.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const session = pipe.session(sessionId);
    session.tell('Runtime.runIfWaitingForDebugger');
    if (targetInfo.url.startsWith('devtools:')) return;
    const { targetId, url } = targetInfo;
    const waitingPage = waitingPages.get(url);
    // A window that nobody asked for, opened by the browser's own keys or by a page.
    if (!waitingPage) return pipe.tell('Target.closeTarget', { targetId });
    waitingPages.delete(url);
    const gone = new Promise<void>((resolve) => {
      pipe.on('Target.detachedFromTarget', (event) => event.sessionId === sessionId && resolve());
      browser.exited.then(() => resolve());
    });
    const loadFirst = waitingPage.sendOn;
    const page = { session, browser: pipe, targetId, pid: browser.pid, loadFirst, gone };
    const taker = takers.shift();
    if (taker) taker.resolve(page);
    else spare.push(page);
  });
  pipe.tell('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
    filter: [{ type: 'page' }],
  });
  browser.exited.then((said) => {
    ended = new Error(whyEnded(said));
    for (const taker of takers.splice(0)) taker.reject(ended);
  });

  const openAnother = (another: BrowserSettings) => {
    if (settings.headless) {
      const { url = '' } = another.window ?? {};
      return pipe.tell('Target.createTarget', { url, newWindow: true });
    }
    // A second start with the same profile opens an application window in the browser that runs already.
    const args = browserArguments(another, isRoot()).filter((arg) => !arg.startsWith('--remote-debugging'));
    spawn(program, args, { stdio: 'ignore' }).unref();
  };

  return {
    exited: browser.exited,
    version: pipe.send('Browser.getVersion').then(({ product }) => {
      const [name = '', version = ''] = product.split('/');
      return { name, version };
    }),
    graphicsDevice: async () => (await pipe.send('SystemInfo.getInfo')).gpu.devices[0] ?? null,
    async openPage(wanted) {
      const page = spare.shift();
      if (page) return page;
      if (ended) throw ended;
      if (waitingPages.size <= takers.length) openAnother(withWindow(wanted));
      return new Promise((resolve, reject) => takers.push({ resolve, reject }));
    },
    close: () => browser.close(),
    kill: () => browser.kill(),
  };
}
