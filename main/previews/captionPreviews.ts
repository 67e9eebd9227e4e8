import { join } from 'node:path';
import type { StreetProgress } from '../../bridge/records/host.ts';
import type { PreviewAnswer, PreviewRefusal } from '../../shared/records/preview.ts';
import type { AccountScope } from '../backend/accountScope.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { sharedFor } from '../backend/sharedFor.ts';
import { getLogger } from '../logging/logger.ts';
import type { MediaTools } from '../media/tools/mediaTools.ts';
import { isSafeLocalInput } from '../paths/guards.ts';
import { createPreviewFetch } from './fetchPreview.ts';
import { createFingerprintMemo } from './fingerprintMemo.ts';
import { previewAsk, previewKeyFor } from './previewAsk.ts';
import { createPreviewCache, PREVIEW_CACHE_DIR, requireSpeakerLabels } from './previewCache.ts';
import { previewWantsLabels } from './previewOptions.ts';
import { noteAccountMe, type RefusalMemory } from './refusals.ts';
import { createSharedWork } from './sharedWork.ts';
import { throughPreviewCache } from './throughPreviewCache.ts';

const RECHECK_SHARED_MS = 5_000;

type Answer = PreviewAnswer | PreviewRefusal | null;

interface CaptionPreviewSettings {
  userData: string;
  temporaryFolder: string;
  tools: Pick<MediaTools, 'run'>;
  backend: Pick<BackendAccess, 'ask' | 'readMe' | 'sessionCredential'>;
  accounts: Pick<AccountScope, 'current' | 'isCurrent'>;
  refusals: RefusalMemory;
  nextNumber: () => number;
  now?: () => number;
}

export interface Waiting {
  /** Aborted when the caller no longer wants the answer. */
  signal: AbortSignal;
  onProgress: (progress: StreetProgress) => void;
}

export interface CaptionPreviews {
  /** The arguments come from the page and are validated here. Never fails. */
  preview(
    path: unknown,
    durationSec: unknown,
    language: unknown,
    trim: unknown,
    options: unknown,
    waiting: Waiting,
  ): Promise<Answer>;
  /** At quit. */
  stopAll(): void;
}

/** Turns a stretch of a recording into timed words and a title, and keeps them for the account that asked. */
export function createCaptionPreviews(settings: CaptionPreviewSettings): CaptionPreviews {
  const { userData, backend, accounts, refusals, nextNumber, now } = settings;
  const log = getLogger('main');
  const cache = createPreviewCache(join(userData, PREVIEW_CACHE_DIR), { now, warn: log.warn });
  const fingerprint = createFingerprintMemo();
  const fetchPreview = createPreviewFetch(settings);
  const readPlan = async () => noteAccountMe(refusals, await backend.readMe(), false);
  const recheck = sharedFor(RECHECK_SHARED_MS, readPlan, now);
  const shared = createSharedWork<Answer>();

  return {
    async preview(path, durationSec, language, trim, options, { signal, onProgress }) {
      if (!isSafeLocalInput(path)) return null;
      const credential = await backend.sessionCredential();
      if (!credential) return null;
      const ask = previewAsk(path, durationSec, language, trim, options);
      const session = await accounts.current();
      const { startSec, lengthSec } = ask;
      const scope = session?.scope ?? null;
      const key = await previewKeyFor(
        scope,
        path,
        startSec,
        lengthSec,
        ask.language,
        ask.options,
        fingerprint,
      );
      // The account may have changed during the lookup; the request must not continue under the new one.
      const isCurrent = async (): Promise<boolean> =>
        session ? accounts.isCurrent(session) : (await backend.sessionCredential()) === credential;
      const run = (stop: AbortSignal): Promise<Answer> =>
        throughPreviewCache({
          cache: previewWantsLabels(ask.options) ? requireSpeakerLabels(cache) : cache,
          key,
          fetch: () => fetchPreview(ask, { signal: stop, isCurrent, onProgress }),
          onHit: () => log.info('preview from disk cache', { path }),
          guard: { account: scope, refusals, recheck, isCurrent },
        });
      // Only requests of the same sign-in share an answer, even when a later sign-in is of the same account.
      const work = session && key ? `${session.credentialId}:${key}` : `request ${nextNumber()}`;
      return shared.join(work, signal, run);
    },
    stopAll: shared.stopAll,
  };
}
