/*
 * Reads the published feed, compares versions and picks the download for a platform. `fetchFeed`
 * checks the answer's shape, so the others can count on a text version and a record of downloads;
 * the record's values are checked only when one is picked. Unusable input gives null or false and
 * not an error.
 */
import { isRec } from '../../shared/general/typeGuards.ts';
import { getLogger } from '../logging/logger.ts';

const FETCH_TIMEOUT_MS = 5000;

export interface UpdateFeed {
  version: string;
  /** Platform key → path of the download on the site. */
  downloads: Record<string, unknown>;
  notes?: string;
}

type Semver = [major: number, minor: number, patch: number];

/** The three numbers of a version; whatever follows them is ignored. */
function parseSemver(text: string): Semver | null {
  // Without a match the empty list leaves no numbers, and the result is null; `1.4.2-beta` gives
  // 1, 4 and 2.
  const [, ...numbers] = /^(\d+)\.(\d+)\.(\d+)/.exec(text.trim()) ?? [];
  return numbers.length === 3 ? (numbers.map(Number) as Semver) : null;
}

export function isNewer(current: string, offered: string): boolean {
  const [own, other] = [parseSemver(current), parseSemver(offered)];
  if (!own || !other) return false;
  // The first place that differs decides. From 1.4.2 to 1.4.10 that is index 2, and 10 > 2 is
  // newer; from 2.0.0 to 1.9.9 it is index 0, and 1 > 2 is not. Equal versions give -1 and so
  // false.
  const place = own.findIndex((number, index) => number !== other[index]);
  return place >= 0 && other[place]! > own[place]!;
}

const FEED_KEYS: Record<string, string> = {
  'darwin arm64': 'mac-arm64',
  'darwin x64': 'mac-x64',
  'win32 x64': 'win-x64',
};

export const feedKey = (platform: string, arch: string): string | null =>
  FEED_KEYS[`${platform} ${arch}`] ?? null;

export function pickDownloadPath(feed: UpdateFeed, platform: string, arch: string): string | null {
  const key = feedKey(platform, arch);
  // `hasOwn` keeps inherited properties of the parsed object from passing as downloads.
  const path = key !== null && Object.hasOwn(feed.downloads, key) ? feed.downloads[key] : null;
  return typeof path === 'string' ? path : null;
}

/** The newest published version, or null after saying why in the log. */
export async function fetchFeed(url: string, fetchUrl: typeof fetch = fetch): Promise<UpdateFeed | null> {
  const log = getLogger('updater');
  try {
    // The timeout also covers reading the body below; when it runs out, the `catch` logs it and
    // returns null.
    const response = await fetchUrl(url, { signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
    if (!response.ok) {
      log.warn(`[LMX-UPD-1001] feed fetch ${response.status}`);
      return null;
    }
    const feed: unknown = await response.json();
    if (!isRec(feed) || typeof feed.version !== 'string' || !isRec(feed.downloads)) {
      log.warn('[LMX-UPD-1002] feed malformed');
      return null;
    }
    const { version, downloads, notes } = feed;
    // Notes that aren't text are left out and don't make the feed malformed.
    return { version, downloads, ...(typeof notes === 'string' ? { notes } : {}) };
  } catch (error) {
    log.warn(`[LMX-UPD-1003] feed fetch failed: ${error}`);
    return null;
  }
}
