/*
 * Hands out pages from a single running browser and replaces that browser when needed. The first
 * one starts at once, before a page is asked for; later ones start from `openPage`, after the one
 * before has closed. All methods work on the same `current` entry, which is empty while no browser
 * is in use.
 */
import type { BrowserPage, WindowBrowser, WindowWanted } from './windowBrowser.ts';

export interface BrowserKeeper {
  openPage(wanted: WindowWanted): Promise<BrowserPage>;
  version(): { name: string; version: string } | null;
  graphicsDevice: WindowBrowser['graphicsDevice'];
  close(): Promise<void>;
  kill(): void;
}

/** Keeps one browser for all windows, and starts another when it has ended or lacks what a window wants. */
export function keepBrowser(
  launch: (wanted: WindowWanted) => WindowBrowser,
  first: WindowWanted,
): BrowserKeeper {
  let version: { name: string; version: string } | null = null;
  let current: { browser: WindowBrowser; webSecurity: boolean } | null = null;

  let graphics: ReturnType<WindowBrowser['graphicsDevice']> | undefined;
  let closing = Promise.resolve();

  const start = (wanted: WindowWanted): WindowBrowser => {
    const browser = launch(wanted);
    const own = { browser, webSecurity: wanted.webSecurity };
    current = own;
    browser.version.then(
      (found) => {
        version = found;
      },
      () => {},
    );
    browser.exited.then(() => {
      // The end of an older browser must not clear the entry of its successor.
      if (current === own) current = null;
    });
    return browser;
  };
  const close = async () => {
    const leaving = current;
    // Emptied before the wait, so that a page asked for meanwhile isn't opened in the browser that
    // is leaving.
    current = null;
    if (leaving) closing = leaving.browser.close();
    await closing;
  };

  start(first);
  return {
    async openPage(wanted) {
      if (current && current.webSecurity !== wanted.webSecurity) await close();
      // Two browsers can't share the profile.
      await closing;
      return (current?.browser ?? start(wanted)).openPage(wanted);
    },
    version: () => version,
    async graphicsDevice() {
      // The first answer is kept for later browsers too; with none running, nothing is kept and
      // the next call asks again.
      graphics ??= current?.browser.graphicsDevice();
      return graphics ?? null;
    },
    close,
    kill: () => current?.browser.kill(),
  };
}
