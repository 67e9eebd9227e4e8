import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserSettings } from '../browser/browserArguments.ts';
import { type Browser, startBrowser } from '../browser/startBrowser.ts';
import type { HiddenPage, HiddenPageOptions } from '../types.ts';
import { openHiddenPage } from './hiddenPage.ts';

export interface HiddenPages {
  open(options: HiddenPageOptions): Promise<HiddenPage>;
  close(): Promise<void>;
  kill(): void;
}

/** How long the idle browser stays: another export often follows soon, and a start is slow. */
const IDLE_MS = 30_000;

/** A second browser without any display for the pages nobody sees: the window's own can't paint with true alpha. */
export function createHiddenPages(
  program: string,
  settings: BrowserSettings,
  origin: string,
  cookie: { name: string; value: string },
): HiddenPages {
  let browser: Browser | null = null;
  let starts = 0;
  let open = 0;
  let idle: NodeJS.Timeout | undefined;

  const start = (): Browser => {
    // A killed host leaves its folder behind.
    if (starts === 0) rmSync(settings.profile, { recursive: true, force: true });
    // One for each start: the browser before may still be ending.
    const profile = join(settings.profile, String(++starts));
    const started = startBrowser(program, { ...settings, profile });
    started.exited.then(() => {
      if (browser === started) browser = null;
      rmSync(profile, { recursive: true, force: true });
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
      if (!browser || browser.pipe.isClosed()) browser = start();
      const { pipe } = browser;
      open++;
      const release = () => {
        open--;
        if (open === 0) idle = setTimeout(end, IDLE_MS).unref();
      };
      try {
        const allow = options.allow ?? ((url) => url.startsWith(`${origin}/`));
        const page = await openHiddenPage(pipe, options, allow);
        // For each page: the browser forgets its cookies with the last page that closes.
        await pipe.send('Storage.setCookies', {
          cookies: [{ ...cookie, url: origin, httpOnly: true, sameSite: 'Strict' }],
        });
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
