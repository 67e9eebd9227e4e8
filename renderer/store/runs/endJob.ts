import { hostExtras } from '../../../bridge/client.ts';
import { isAppError } from '../../../shared/errors/appError.ts';
import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import type { JobOutcome, SettleAnswer } from '../../../shared/job/settle.ts';
import type { RunEnding } from '../../../shared/records/runEnding.ts';
import { api } from '../../lib/api/api.ts';
import { rlog } from '../../lib/log/rlog.ts';
import { forgetOpenJob, noteJobEnding, noteSearchOver, owesClips } from '../../lib/runs/openJobs.ts';
import { useAuth } from '../account/useAuth.ts';

/** Null: the backend has not answered. */
type JobEnd = Partial<SettleAnswer> | null;

const log = rlog('tokens');
/** Asked or answered, so that the backend hears of each job once however many ways lead here. */
const endings = new BoundedMap<string, Promise<JobEnd>>(256);

async function tellBackend(jobId: string, ending: JobOutcome): Promise<JobEnd> {
  try {
    const answer = await (ending.outcome === 'done'
      ? api.settleJob(jobId)
      : api.releaseJob(jobId, ending.stage));
    // A search that is paid for stays, so that the next page brings its clips back if this one can't save them.
    if (answer?.state !== 'settled' || !owesClips(jobId)) forgetOpenJob(jobId);
    return answer ?? {};
  } catch (error) {
    if (isAppError(error) && error.detail?.status === 404) forgetOpenJob(jobId);
    const why = errorText(error);
    if (ending.outcome === 'done') log.warn('could not settle a finished run', { jobId, why });
    else {
      const { stage } = ending;
      const reservation = stage === 'cancelled' ? 'a reservation' : "a failed run's reservation";
      log.warn(`could not hand ${reservation} back; the job stays as the server last settled it`, {
        jobId,
        stage,
        why,
      });
    }
    return null;
  }
}

/** Ends a reservation and reads the balance again. Never fails: what the backend misses is told when it is back. */
export function endJob(jobId: string, ending: JobOutcome): Promise<JobEnd> {
  const known = endings.get(jobId);
  if (known) return known;
  noteJobEnding(jobId, ending);
  const asked = tellBackend(jobId, ending).then((answer) => {
    if (!answer) endings.delete(jobId);
    void useAuth.getState().refresh();
    return answer;
  });
  endings.set(jobId, asked);
  return asked;
}

/** The clips of a paid search are saved, or are nowhere. */
export async function endSearch(jobId: string): Promise<void> {
  noteSearchOver(jobId);
  if (await endings.get(jobId)) forgetOpenJob(jobId);
}

export const refundOf = (end: JobEnd): number | null =>
  typeof end?.refunded === 'number' ? end.refunded : null;

/** Hands a failed run's reservation back; answers the tokens that came back, or null when that is not known. */
export const handBackFailed = async (jobId: string, stage?: string | null): Promise<number | null> =>
  refundOf(await endJob(jobId, { outcome: 'failed', stage: stage || 'error' }));

/** Waits until the host has no run for this job any more; null when it knows of none. */
export async function runEndingOf(jobId: string): Promise<RunEnding | null> {
  try {
    return await hostExtras().runEnding(jobId);
  } catch {
    return null;
  }
}

export const outcomeOf = (ending: RunEnding | null): JobOutcome =>
  ending === 'done' ? { outcome: 'done' } : { outcome: 'failed', stage: ending ?? 'cancelled' };
