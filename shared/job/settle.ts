import { mayCarryCredential } from '../account/mayCarryCredential.ts';
import type { ApiBlock } from '../records/renderJob.ts';

/**
 * How the engine ends the backend job that pays for its run: POST /api/jobs/<jobId>/settle. "done" keeps the reserved
 * tokens, "failed" hands them back. The first ending of a job stands, whoever sent it (the page and the host may fail
 * a job too); every later request gets the answer to the first.
 */
export type JobOutcome = { outcome: 'done' } | { outcome: 'failed'; stage: string };

export interface SettleAnswer {
  state: 'settled' | 'refunded';
  /** Tokens handed back: 0 when settled. */
  refunded: number;
}

interface SettleRequest {
  url: string;
  method: 'POST';
  headers: Record<string, string>;
  body: string;
}

/** The request for `fetch(url, rest)`, or null for a run that nobody pays for (a free re-cut has no credential). */
export function settleRequest(api: ApiBlock, outcome: JobOutcome): SettleRequest | null {
  if (!api.sessionToken || !api.jobId || !mayCarryCredential(api.baseUrl)) return null;
  const { origin } = new URL(api.baseUrl);
  return {
    url: `${origin}/api/jobs/${encodeURIComponent(api.jobId)}/settle`,
    method: 'POST',
    headers: {
      origin,
      'content-type': 'application/json',
      authorization: `Bearer ${api.sessionToken}`,
    },
    body: JSON.stringify(outcome),
  };
}
