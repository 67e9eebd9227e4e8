/*
 * Starts a local server and prepares a headless browser whose files live in a fresh temporary
 * folder. The server is already listening when the promise resolves, while the browser starts with
 * the first page opened. Closing and process exit share one clean-up.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findBrowser } from '../browser/findBrowser.ts';
import { createLocalServer } from '../server/localServer.ts';
import type { DesktopApp } from '../types.ts';
import { createHiddenPages } from './hiddenPages.ts';

interface HiddenDesk extends Pick<DesktopApp, 'createHiddenPage' | 'server'> {
  close(): Promise<void>;
}

/** Hidden pages and their server alone, for commands that show no window and run beside the application. */
export async function openHiddenDesk(name: string): Promise<HiddenDesk> {
  const server = createLocalServer(`app.${name.toLowerCase()}.localhost`);
  const address = await server.listening;
  const folder = mkdtempSync(join(tmpdir(), `${name.toLowerCase()}-pages-`));
  const settings = {
    profile: join(folder, 'profile'),
    address,
    name,
    headless: true,
    webSecurity: true,
    debugPort: '',
  };
  const hidden = createHiddenPages(findBrowser(), settings, server.origin, server.cookie);
  // Nothing here waits, because a process that is exiting runs no further asynchronous work.
  const end = () => {
    hidden.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
  };
  process.once('exit', end);
  return {
    server,
    createHiddenPage: hidden.open,
    async close() {
      // Awaited first, so that the browser has ended before its folder is deleted.
      await hidden.close();
      server.close();
      process.off('exit', end);
      end();
    },
  };
}
