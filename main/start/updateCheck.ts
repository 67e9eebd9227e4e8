/*
 * Fetches the site's feed, compares its version with the running one and asks the user when the
 * feed's is newer. Nothing is downloaded here: the chosen address is handed to the system to open.
 * `fetchFeed` has logged the reason by the time it returns null, so that case ends quietly.
 */
import type { DesktopApp } from '../../desktop/types.ts';
import { getLogger } from '../logging/logger.ts';
import { fetchFeed, isNewer, pickDownloadPath, type UpdateFeed } from './updateFeed.ts';

interface UpdateCheckSettings {
  app: Pick<DesktopApp, 'version' | 'platform' | 'dialogs' | 'system'>;
  siteOrigin: string;
  arch?: string;
  fetch?: typeof fetch;
}

/** Only the site's own downloads are ever offered. */
function downloadUrl(feed: UpdateFeed, siteOrigin: string, platform: string, arch: string): string {
  const path = pickDownloadPath(feed, platform, arch);
  return siteOrigin + (path?.startsWith('/downloads/') ? path : '/');
}

/** Offers a newer published version once; every failure ends in the log. */
export async function checkForUpdates(settings: UpdateCheckSettings): Promise<void> {
  const { app, siteOrigin, arch = process.arch } = settings;
  const log = getLogger('updater');
  try {
    const feed = await fetchFeed(`${siteOrigin}/downloads/latest.json`, settings.fetch);
    if (!feed) return;
    if (!isNewer(app.version, feed.version)) {
      log.info(`up to date (current ${app.version}, latest ${feed.version})`);
      return;
    }
    log.info(`update available: ${app.version} -> ${feed.version}`);
    const pressed = await app.dialogs.message(null, {
      type: 'info',
      title: 'Update available',
      message: `Update available (v${feed.version})`,
      detail: feed.notes || 'A new version of Tessary is ready to download.',
      buttons: ['Download', 'Later'],
      defaultId: 0,
      cancelId: 1,
    });
    // The result is an index into `buttons`, so 0 is `Download`; changing their order changes what
    // this opens.
    if (pressed === 0) await app.system.openExternal(downloadUrl(feed, siteOrigin, app.platform, arch));
  } catch (error) {
    // Caught here because the host starts the check without awaiting it, and a rejection would go
    // unhandled.
    log.error('[LMX-UPD-1004] update check error', error);
  }
}
