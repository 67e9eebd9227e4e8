import { isNum, isRec, isStr } from '../../shared/general/typeGuards.ts';
import { type JobOutcome, settleRequest } from '../../shared/job/settle.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { getLogger } from '../logging/logger.ts';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';

const ANSWER_MS = 20_000;
const FIRST_RETRY_MS = 2_000;
const LONGEST_RETRY_MS = 30_000;
/** By then the backend has ended the job by itself. */
const GIVE_UP_MS = 2 * 24 * 3600 * 1000;

/** What is written down of an ending. Not its credential: after a restart the signed-in account sends it. */
interface Ending {
  baseUrl: string;
  jobId: string;
  outcome: JobOutcome;
  endedAt: number;
  /** Written down while the job ran. */
  assumed?: true;
}

interface JobEndingsSettings {
  file: string;
  isAllowedApiUrl(url: string): boolean;
  sessionCredential(): Promise<string>;
  /** An ending has reached the backend late, so the balance may have changed. */
  onLateDelivery(jobId: string): void;
}

const isEnding = (value: unknown): value is Ending =>
  isRec(value) && isStr(value.baseUrl) && isStr(value.jobId) && isRec(value.outcome) && isNum(value.endedAt);

function readEndings(file: string): Ending[] {
  const stored = readJson(file);
  return Array.isArray(stored) ? stored.filter(isEnding) : [];
}

const LOST: JobOutcome = { outcome: 'failed', stage: 'lost' };

/**
 * Tells the backend how paid jobs ended. Each ending is written down first and sent until it arrives, also after a
 * restart: a lost one would keep the user's tokens for a day, or make the video free. A running job is written down as
 * lost: that is what it is if the power goes.
 */
export function createJobEndings(settings: JobEndingsSettings) {
  const { file, isAllowedApiUrl, sessionCredential, onLateDelivery } = settings;
  const log = getLogger('engine');
  const running = new Map<string, Ending>();
  const unsent = new Map(readEndings(file).map((ending) => [ending.jobId, ending]));
  const leftOver = [...unsent.values()];
  const doneEarlier = new Set(
    leftOver.filter(({ outcome }) => outcome.outcome === 'done').map(({ jobId }) => jobId),
  );

  function save(): void {
    try {
      writeFileAtomic(file, JSON.stringify([...unsent.values(), ...running.values()]));
    } catch (error) {
      log.warn(`could not write down the endings of jobs: ${error}`);
    }
  }

  /** False when it is worth another try. */
  async function send(ending: Ending, ownCredential?: string): Promise<boolean> {
    const { baseUrl, jobId, outcome } = ending;
    const sessionToken = ownCredential ?? (await sessionCredential());
    const request = isAllowedApiUrl(baseUrl) && settleRequest({ baseUrl, jobId, sessionToken }, outcome);
    if (!request) return false;
    const { url, ...init } = request;
    const { ok, status } = await fetch(url, { ...init, signal: AbortSignal.timeout(ANSWER_MS) });
    if (status >= 500 || status === 429) throw new Error(`the backend answered ${status}`);
    // The run's session was revoked meanwhile: a later sign-in of the same account can still end the job.
    if (status === 401 && ownCredential !== undefined) return send(ending);
    // Another account is refused, but the job's own may sign in later.
    return ok || ownCredential !== undefined;
  }

  async function deliver(ending: Ending, ownCredential: string | undefined, tries: number): Promise<void> {
    const { jobId } = ending;
    if (unsent.get(jobId) !== ending) return;
    const arrived = await send(ending, ownCredential).catch((error) => {
      if (tries === 0) log.warn(`could not end a job at the backend, will try again: ${error}`, { jobId });
      return false;
    });
    if (!arrived && Date.now() - ending.endedAt < GIVE_UP_MS) {
      const waitMs = Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** tries);
      setTimeout(() => void deliver(ending, ownCredential, tries + 1), waitMs).unref();
      return;
    }
    unsent.delete(jobId);
    save();
    if (arrived && (tries > 0 || ownCredential === undefined)) onLateDelivery(jobId);
  }

  /**
   * Null for what is no job of our backend, and for one that has ended: as at the backend, the first ending stands. What
   * was only assumed gives way: an ending out of a dead run's job file comes with the credential to send it.
   */
  function endingOf(api: ApiBlock, outcome: JobOutcome): Ending | null {
    const { baseUrl, jobId } = api;
    const earlier = unsent.get(jobId);
    const isOpen = isStr(jobId) && (!earlier || earlier.assumed);
    const canEnd = isOpen && isAllowedApiUrl(baseUrl) && settleRequest(api, outcome);
    return canEnd ? { baseUrl, jobId, outcome, endedAt: Date.now() } : null;
  }

  function end(api: ApiBlock, outcome: JobOutcome): void {
    const ending = endingOf(api, outcome);
    if (!ending) return;
    running.delete(ending.jobId);
    unsent.set(ending.jobId, ending);
    save();
    void deliver(ending, api.sessionToken, 0);
  }

  return {
    begin(api: ApiBlock): void {
      const ending = endingOf(api, LOST);
      if (!ending) return;
      running.set(ending.jobId, { ...ending, assumed: true });
      save();
    },
    handBack: (api: ApiBlock, stage: string): void => end(api, { outcome: 'failed', stage }),
    charge: (api: ApiBlock): void => end(api, { outcome: 'done' }),
    /** The job finished in an earlier start, which could not say so. The page would else hand it back as cancelled. */
    finishedEarlier: (jobId: string): boolean => doneEarlier.has(jobId),
    /** Sends what an earlier start could not. */
    sendLeftOver(): void {
      for (const ending of leftOver.splice(0)) void deliver(ending, undefined, 0);
    },
  };
}

export type JobEndings = ReturnType<typeof createJobEndings>;
