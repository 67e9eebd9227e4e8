import { rmSync } from 'node:fs';
import type { BrowserSettings } from '../browser/browserArguments.ts';
import { type Browser, startBrowser } from '../browser/startBrowser.ts';
import type { HiddenPage, HiddenPageOptions } from '../types.ts';
import { openHiddenPage } from './hiddenPage.ts';

export interface HiddenPages {
  open(options: HiddenPageOptions): Promise<HiddenPage>;
  close(): Promise<void>;
  kill(): void;
}

/** The next export most likely comes soon, and starting takes a while. */
const IDLE_MS = 30_000;

/** A second browser without any display for the pages nobody sees: the window's own can't paint with true alpha. */
export function createHiddenPages(
  program: string,
  settings: BrowserSettings,
  origin: string,
  cookie: { name: string; value: string },
): HiddenPages {
  let browser: Browser | null = null;
  let open = 0;
  let idle: NodeJS.Timeout | undefined;

  const start = (): Browser => {
    // Nothing of it is kept, and a killed host leaves its folder behind.
    rmSync(settings.profile, { recursive: true, force: true });
    const started = startBrowser(program, settings);
    started.pipe.tell('Storage.setCookies', {
      cookies: [{ ...cookie, url: origin, httpOnly: true, sameSite: 'Strict' }],
    });
    started.exited.then(() => {
      if (browser === started) browser = null;
      rmSync(settings.profile, { recursive: true, force: true });
    });
    return started;
  };
  const end = async () => {
    clearTimeout(idle);
    const ending = browser;
    browser = null;
    ending?.kill();
    await ending?.exited;
  };

  return {
    async open(options) {
      clearTimeout(idle);
      browser ??= start();
      open++;
      const release = () => {
        open--;
        if (open === 0) idle = setTimeout(end, IDLE_MS).unref();
      };
      try {
        const allow = options.allow ?? ((url) => url.startsWith(`${origin}/`));
        const page = await openHiddenPage(browser.pipe, options, allow);
        let released = false;
        const close = async () => {
          await page.close();
          if (!released) release();
          released = true;
        };
        return { ...page, close };
      } catch (error) {
        release();
        throw error;
      }
    },
    close: end,
    kill: () => browser?.kill(),
  };
}
