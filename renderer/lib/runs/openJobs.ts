import { isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import type { JobDescription } from '../../../shared/job/jobDescription.ts';
import type { JobOutcome } from '../../../shared/job/settle.ts';

/** The recording whose record gets what a search finds, also when the page that asked is gone. */
export interface SearchedRecording {
  path: string;
  hash: string;
  durationSec: number;
}

/** A reservation of which the backend has not yet confirmed the end, or a paid search whose clips are not saved yet. */
export interface OpenJob {
  jobId: string;
  userId: string;
  /** What was paid for; absent in jobs of an older program. */
  mode?: JobDescription['mode'];
  /** How it ended, once the page knows. */
  ending?: JobOutcome;
  /** Until its clips are saved there. */
  recording?: SearchedRecording;
}

const KEY = 'lumvex.openJobs';

const isEnding = (value: unknown): boolean =>
  isRec(value) && (value.outcome === 'done' || (value.outcome === 'failed' && isStr(value.stage)));

const isRecording = (value: unknown): boolean =>
  isRec(value) && isStr(value.path) && isStr(value.hash) && isNum(value.durationSec);

const isOpenJob = (value: unknown): value is OpenJob =>
  isRec(value) &&
  isStr(value.jobId) &&
  isStr(value.userId) &&
  (!value.ending || isEnding(value.ending)) &&
  (!value.recording || isRecording(value.recording));

/** Kept in storage: a reload, a crash or an absent backend would else leave the tokens reserved for a day. */
export function openJobs(): OpenJob[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) || '[]');
    return Array.isArray(stored) ? stored.filter(isOpenJob) : [];
  } catch {
    return [];
  }
}

function write(jobs: readonly OpenJob[]): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(jobs));
  } catch {
    // Without storage the host and the backend's own expiry still hand the tokens back.
  }
}

export const noteOpenJob = (job: OpenJob): void => write([...openJobs(), job]);

/** The first ending stands, as at the backend. */
export const noteJobEnding = (jobId: string, ending: JobOutcome): void =>
  write(openJobs().map((job) => (job.jobId === jobId ? { ending, ...job } : job)));

/** The clips of a search are saved, or are nowhere: its job is like any other from now on. */
export const noteSearchOver = (jobId: string): void =>
  write(
    openJobs().map(({ recording, ...job }) =>
      recording && job.jobId !== jobId ? { ...job, recording } : job,
    ),
  );

export const owesClips = (jobId: string): boolean =>
  openJobs().some((job) => job.jobId === jobId && job.recording);

export const forgetOpenJob = (jobId: string): void => write(openJobs().filter((job) => job.jobId !== jobId));
