import { isRec } from '../../shared/general/typeGuards.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { getLogger } from '../logging/logger.ts';
import { checkApi, type JobPolicy } from './jobPolicy.ts';

/**
 * Tells the page that a job may not run, as the run's one event. It goes out on a later turn, so that the page
 * knows the run's id, the answer of its request, before the failure that belongs to it.
 */
export function refuseJob(send: (event: EngineEvent) => void, runId: string, refusal: string): string {
  getLogger('engine').warn(`[LMX-ENGINE-3001] refused job: ${refusal}`, { runId });
  setImmediate(() => send({ type: 'error', runId, stage: 'spawn', message: `${refusal} (LMX-ENGINE-3001)` }));
  return runId;
}

/** A refused job never runs, so nothing else would end its reservation. Its credential goes to our backend only. */
export function handBackRefused(
  job: unknown,
  policy: JobPolicy,
  handBack: (api: ApiBlock, stage: string) => void,
): void {
  if (isRec(job) && !checkApi(job.api, policy)) handBack(job.api as ApiBlock, 'refused');
}
