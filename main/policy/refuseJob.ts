import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import { getLogger } from '../logging/logger.ts';

/**
 * Tells the page that a job may not run, as the run's one event. It goes out on a later turn, so that the page
 * knows the run's id, the answer of its request, before the failure that belongs to it.
 */
export function refuseJob(send: (event: EngineEvent) => void, runId: string, refusal: string): string {
  getLogger('engine').warn(`[LMX-ENGINE-3001] refused job: ${refusal}`, { runId });
  setImmediate(() => send({ type: 'error', runId, stage: 'spawn', message: `${refusal} (LMX-ENGINE-3001)` }));
  return runId;
}
