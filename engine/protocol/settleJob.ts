import { setTimeout as wait } from 'node:timers/promises';
import { errorText } from '../../shared/general/errorText.ts';
import { type JobOutcome, settleRequest } from '../../shared/job/settle.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';

const TRIES = 3;
const RETRY_MS = 300;
const ANSWER_MS = 3000;

/**
 * Ends the backend job that pays for the run. The video is made either way, so a backend that doesn't answer costs a
 * few seconds and a log line, never the result. Repeating is safe: the first ending stands.
 */
export async function settleJob(
  api: ApiBlock | null,
  outcome: JobOutcome,
  log: (line: string) => void,
): Promise<void> {
  const request = api && settleRequest(api, outcome);
  if (!request) return;
  const { url, ...init } = request;
  for (let left = TRIES - 1; ; left -= 1) {
    let problem: string;
    try {
      const answer = await fetch(url, { ...init, signal: AbortSignal.timeout(ANSWER_MS) });
      if (answer.ok) return;
      problem = `answered ${answer.status}`;
      // Asking again would be refused again.
      if (answer.status < 500) left = 0;
    } catch (error) {
      problem = errorText(error);
      if (error instanceof Error && error.name === 'TimeoutError') left = 0;
    }
    if (left <= 0) return log(`the backend job could not be ended as "${outcome.outcome}": ${problem}`);
    await wait(RETRY_MS);
  }
}
