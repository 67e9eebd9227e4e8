import type { ApiBlock } from '../../shared/records/renderJob.ts';
import type { RunEnding } from '../../shared/records/runEnding.ts';
import type { Runs } from './runs.ts';

export interface HoldServices {
  runs: Runs;
  /** Writes down that the job runs, so that the next start hands it back if this host is killed. */
  begin: (api: ApiBlock) => void;
  /** Hands a reservation back. The first ending of a backend job stands, so repeating it does no harm. */
  handBack: (api: ApiBlock, stage: string) => void;
  /** Keeps the tokens of a finished run; the engine says so too, but the backend may be down just then. */
  charge: (api: ApiBlock) => void;
}

/** Keeps a paid run known to the host while it works, and tidies up after it on every way out. */
export async function holdRun(
  { runs, begin, handBack, charge }: HoldServices,
  { runId, api }: { runId: string; api: ApiBlock },
  work: () => Promise<RunEnding>,
  tidyUp: (ending: RunEnding, isExiting?: true) => void,
): Promise<void> {
  // A quit doesn't wait for the engines that it stops.
  const atExit = (): void => {
    tidyUp('cancelled', true);
    handBack(api, 'cancelled');
  };
  process.once('exit', atExit);
  begin(api);
  runs.liveRuns.set(runId, api);
  const tellEnding = runs.awaitEnding(api.jobId);
  let ending: RunEnding = 'lost';
  try {
    // A request can wait for its drive until its page has been reloaded and has handed the tokens back.
    ending = runs.givenUp.has(api.jobId) ? 'cancelled' : await work();
  } finally {
    process.off('exit', atExit);
    if (runs.cancelled.delete(runId) && ending !== 'done') ending = 'cancelled';
    runs.liveRuns.delete(runId);
    tellEnding(ending);
    tidyUp(ending);
    // No engine runs between two passes, a killed one tells nobody, and the page that reserved may be gone.
    if (ending !== 'done') handBack(api, ending);
    else charge(api);
  }
}
