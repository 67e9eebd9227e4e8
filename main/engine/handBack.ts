import { settleRequest } from '../../shared/job/settle.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { getLogger } from '../logging/logger.ts';

const ANSWER_MS = 20_000;

/** Gives back the tokens of a run that made nothing. Never fails: the backend itself frees them after a day. */
export const createHandBack =
  (isAllowedApiUrl: (url: string) => boolean) =>
  async (api: ApiBlock, stage: string): Promise<void> => {
    const request = isAllowedApiUrl(api.baseUrl) && settleRequest(api, { outcome: 'failed', stage });
    if (!request) return;
    const { url, ...init } = request;
    try {
      const { ok, status } = await fetch(url, { ...init, signal: AbortSignal.timeout(ANSWER_MS) });
      if (!ok) throw new Error(`the backend answered ${status}`);
    } catch (error) {
      getLogger('engine').warn(`could not hand a reservation back: ${error}`, { jobId: api.jobId });
    }
  };
