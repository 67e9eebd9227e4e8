import { isRec } from '../../shared/general/typeGuards.ts';
import type { JobDescription } from '../../shared/job/jobDescription.ts';

type JobMode = JobDescription['mode'];

/** Tokens for each minute. A transcript or a title that was paid for before isn't charged again. */
const RATES = {
  edit: { base: 3, transcript: 2, title: 1 },
  clips: { base: 1, transcript: 2, title: 0 },
  multicam: { base: 2, transcript: 2, title: 0 },
  street: { base: 4, transcript: 2, title: 0 },
} as const satisfies Record<JobMode, object>;

export const perMinute = (mode: JobMode): number => {
  const { base, transcript, title } = RATES[mode];
  return base + transcript + title;
};

/** Whole tokens, and never none: a free job would start without asking for its price. */
export function priceOf({ mode, durationSec, reuseTranscript, reuseTitle }: JobDescription): number {
  const { base, transcript, title } = RATES[mode];
  const rate = base + (reuseTranscript ? 0 : transcript) + (reuseTitle ? 0 : title);
  return Math.max(1, Math.ceil((rate * durationSec) / 60));
}

const LONGEST_SEC = 7 * 24 * 3600;

/** The job of a request's body, or null when it isn't one. */
export function parseJob(body: unknown): JobDescription | null {
  if (!isRec(body)) return null;
  const { mode, durationSec, reuseTranscript, reuseTitle } = body;
  if (typeof mode !== 'string' || !Object.hasOwn(RATES, mode)) return null;
  if (typeof durationSec !== 'number' || !(durationSec >= 0 && durationSec <= LONGEST_SEC)) return null;
  return {
    mode: mode as JobMode,
    durationSec,
    reuseTranscript: reuseTranscript === true,
    reuseTitle: reuseTitle === true,
  };
}
