import type { CancellableEvent } from '../../desktop/types.ts';
import { errorText } from '../../shared/general/errorText.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { getLogger } from '../logging/logger.ts';
import type { RequestFlush } from './rendererFlush.ts';

const QUIT_RELEASE_MS = 2000;

export interface QuitSettings {
  isAllowedApiUrl: (url: string) => boolean;
  fetch: (url: string, init: RequestInit) => Promise<Response>;
  /** Asks the app to quit again. */
  quit: () => void;
  flush: RequestFlush;
  /** What live runs have reserved at the backend. */
  heldReservations: () => ApiBlock[];
  killChildren: () => void;
}

interface Release {
  url: string;
  jobId: string;
  sessionToken: string;
}

/** Ids that act as relative steps in a URL's path even when encoded. */
const climbs = ({ jobId }: Release) => jobId === '.' || jobId === '..';

const releaseOf = ({ baseUrl, jobId, sessionToken }: ApiBlock): Release => ({
  // The id comes from the page: raw it could lead the request to another path.
  url: `${baseUrl}/api/jobs/${encodeURIComponent(jobId)}/fail`,
  jobId,
  sessionToken,
});

/**
 * Handles the app's quit requests: the page writes its saves, every child process stops at once, and reservations
 * of live runs are handed back, all within a fixed time. Then it asks for the quit again and lets it through.
 */
export function createBeforeQuit(settings: QuitSettings): (event: CancellableEvent) => void {
  const { isAllowedApiUrl, quit, flush, heldReservations, killChildren } = settings;
  const log = getLogger('main');
  let stage: 'open' | 'releasing' | 'done' = 'open';

  const askFlush = () => {
    try {
      return flush(false);
    } catch (error) {
      log.error(`could not ask the renderer to flush at quit: ${errorText(error)}`);
      return null;
    }
  };

  const release = async ({ url, jobId, sessionToken }: Release, signal: AbortSignal) => {
    try {
      const { status } = await settings.fetch(url, {
        method: 'POST',
        headers: {
          origin: new URL(url).origin,
          'content-type': 'application/json',
          authorization: `Bearer ${sessionToken}`,
        },
        body: JSON.stringify({ stage: 'cancelled' }),
        signal,
      });
      log.info('asked the backend to release a reservation at quit', { jobId, status });
    } catch (error) {
      log.warn(`could not release a reservation at quit: ${errorText(error)}`, { jobId });
    }
  };

  return (event) => {
    if (stage === 'done') return;
    if (stage === 'releasing') {
      event.preventDefault();
      return;
    }
    const flushed = askFlush();
    // Taken first: a stopped run no longer tells what it holds.
    const releases = heldReservations()
      .map(releaseOf)
      .filter((each) => !climbs(each) && isAllowedApiUrl(each.url));
    killChildren();
    if (!flushed && releases.length === 0) {
      stage = 'done';
      return;
    }

    stage = 'releasing';
    event.preventDefault();
    const cancel = new AbortController();
    const finish = () => {
      if (stage === 'done') return;
      stage = 'done';
      clearTimeout(timer);
      cancel.abort();
      killChildren();
      quit();
    };
    const timer = setTimeout(() => {
      log.warn(`releasing reservations at quit took over ${QUIT_RELEASE_MS} ms; quitting without them`);
      finish();
    }, QUIT_RELEASE_MS);
    void Promise.all([flushed, ...releases.map((each) => release(each, cancel.signal))]).then(finish);
  };
}
