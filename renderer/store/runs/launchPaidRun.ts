import { lumvex } from '../../../bridge/client.ts';
import { isAppError } from '../../../shared/errors/appError.ts';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import type { JobOutcome } from '../../../shared/job/settle.ts';
import type { ApiBlock } from '../../../shared/records/renderJob.ts';
import { api } from '../../lib/api/api.ts';
import { isOutOfTokens, OUT_OF_TOKENS_MESSAGE } from '../../lib/api/request.ts';
import { deferringEvents } from '../../lib/runs/earlyEvents.ts';
import {
  forgetOpenJob,
  noteJobEnding,
  noteOpenJob,
  type SearchedRecording,
} from '../../lib/runs/openJobs.ts';
import { useAuth } from '../account/useAuth.ts';
import { endJob, handBackFailed, outcomeOf, refundOf, runEndingOf } from './endJob.ts';

export interface PaidRun {
  runId: string;
  jobId: string;
}

export interface PaidLaunch {
  /** What the backend reserves tokens for. */
  job: JobDescription;
  /** Builds the job around its `api` block and hands it to the host; answers the run id. */
  start(api: ApiBlock): Promise<string>;
  /** Asked at first and after every wait. Once it is false the launch ends, with its run stopped and its tokens back. */
  isWanted?(): boolean;
  /** The stage under which the tokens of a launch that failed come back; default: "start". */
  failedStage?(error: unknown): string;
  /** Own the run here: its events that came before its id are routed right afterwards. */
  onStarted(run: PaidRun): void;
  /** For a search, which stays an open job until `endSearch`. */
  recording?: SearchedRecording;
}

export type LaunchResult =
  | ({ outcome: 'started' } & PaidRun)
  | ({ outcome: 'dropped' } & StoppedRun)
  | { outcome: 'failed'; message: string; error: unknown; refunded: number | null };

export interface StoppedRun {
  /** The stop came too late: the run's result exists and is paid for. */
  finished: boolean;
  refunded: number | null;
}

export const NOTHING_RESERVED: StoppedRun = { finished: false, refunded: null };

/** Stops a run and hands its tokens back, unless it finished first. Never fails. */
export async function stopPaidRun(run: {
  runId?: string | null;
  jobId?: string | null;
}): Promise<StoppedRun> {
  const { runId, jobId } = run;
  if (runId) await Promise.allSettled([lumvex().cancelRender(runId)]);
  if (!jobId) return NOTHING_RESERVED;
  // Only the host knows whether the video was made; handing back before it has told would give one away.
  const ending = runId ? await runEndingOf(jobId) : null;
  const end = await endJob(jobId, outcomeOf(ending));
  // The engine may have had it charged before it was stopped.
  return { finished: ending === 'done' || end?.state === 'settled', refunded: refundOf(end) };
}

/** The engine and the host end the job too, but neither waits for a backend that is away. */
async function endJobAfterRun(jobId: string): Promise<void> {
  const ending = await runEndingOf(jobId);
  if (ending) await endJob(jobId, outcomeOf(ending));
}

const wasRefused = (error: unknown): boolean => !isAppError(error) || Number(error.detail?.status) < 500;

/** Reserves the tokens. An answer can get lost after the backend has reserved them: the job is known before. */
async function reserve(job: JobDescription, recording?: SearchedRecording): Promise<string> {
  const { user, refresh } = useAuth.getState();
  const open = { userId: user?.id ?? '', mode: job.mode, ...(recording && { recording }) };
  const ownId = crypto.randomUUID();
  noteOpenJob({ jobId: ownId, ...open });
  try {
    const { jobId } = await api.startJob({ ...job, jobId: ownId });
    if (jobId !== ownId) {
      noteOpenJob({ jobId, ...open });
      forgetOpenJob(ownId);
    }
    return jobId;
  } catch (error) {
    if (wasRefused(error)) forgetOpenJob(ownId);
    else {
      const ending: JobOutcome = { outcome: 'failed', stage: 'start' };
      noteJobEnding(ownId, ending);
      // A backend that was silent may read the request only now: it must have done so before it hears of the end.
      void refresh().then((outcome) => (outcome === 'ok' ? endJob(ownId, ending) : null));
    }
    throw error;
  }
}

/** What the tokens of a job are for. */
const PAID_WORK = { edit: 'export', street: 'export', clips: 'search', multicam: 'analysis' };

/**
 * The one money rule: reserve, fetch the credential, start, and hand the reservation back on every way out.
 * Never fails.
 */
export async function launchPaidRun(launch: PaidLaunch): Promise<LaunchResult> {
  const { job, start, isWanted = () => true, failedStage = () => 'start' } = launch;
  const { onStarted, recording } = launch;
  const run: Partial<PaidRun> = {};
  if (!isWanted()) return { outcome: 'dropped', ...NOTHING_RESERVED };
  try {
    const jobId = await reserve(job, recording);
    run.jobId = jobId;
    const sessionToken = await lumvex().getSessionToken();
    const started =
      isWanted() &&
      (await deferringEvents(async () => {
        const runId = await start({ baseUrl: api.baseUrl, sessionToken, jobId });
        run.runId = runId;
        if (!isWanted()) return null;
        onStarted({ runId, jobId });
        return { runId, jobId };
      }));
    if (!started) return { outcome: 'dropped', ...(await stopPaidRun(run)) };
    void endJobAfterRun(jobId);
    return { outcome: 'started', ...started };
  } catch (error) {
    if (isOutOfTokens(error)) void useAuth.getState().refresh();
    if (run.runId) await stopPaidRun(run);
    const refunded = run.jobId ? await handBackFailed(run.jobId, failedStage(error)) : null;
    if (!isWanted()) return { outcome: 'dropped', finished: false, refunded };
    const message = isOutOfTokens(error)
      ? OUT_OF_TOKENS_MESSAGE.replace('export', PAID_WORK[job.mode])
      : String(error);
    return { outcome: 'failed', message, error, refunded };
  }
}
