export function tokensHandedBack(refunded: number | null | undefined): string | null {
  if (!refunded || refunded < 0) return null;
  return `${refunded} token${refunded === 1 ? ' was' : 's were'} handed back.`;
}

/** The sentence, followed by the refund when there was one. */
export const withRefund = (sentence: string, refunded: number | null | undefined): string =>
  [sentence, tokensHandedBack(refunded)].filter(Boolean).join(' ');

export const failedExportsAdvice = (failed: readonly { refunded?: number | null }[]): string =>
  withRefund(
    `${failed.length} clip${failed.length === 1 ? '' : 's'} did not export.`,
    failed.reduce((sum, { refunded }) => sum + (refunded ?? 0), 0),
  );

/** A job that ended while nothing on the screen followed it. */
export interface EndedJob {
  /** How the user hears of it when it is the only one. */
  says: string;
  hasFinished?: boolean;
  madeVideo?: boolean;
  refunded?: number | null;
}

/** What to say about several such jobs at once, with the sum that came back. */
export function endedJobsText(jobs: readonly EndedJob[]): string {
  const failed = jobs.filter(({ hasFinished }) => !hasFinished);
  const finished = jobs.filter(({ hasFinished }) => hasFinished).map(({ says }) => says);
  const [only, another] = failed;
  if (!only) return [...new Set(finished)].join(' ');
  const alone = finished.length > 0 ? 'Another job did not finish.' : only.says;
  const refunded = failed.reduce((sum, job) => sum + (job.refunded ?? 0), 0);
  const says = another ? `${failed.length} jobs did not finish.` : alone;
  return [...new Set(finished), withRefund(says, refunded)].join(' ');
}
