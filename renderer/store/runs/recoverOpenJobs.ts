import { tokensHandedBack, withRefund } from '../../lib/runs/handBackNotices.ts';
import { type OpenJob, openJobs } from '../../lib/runs/openJobs.ts';
import { useAuth } from '../account/useAuth.ts';
import { showToast } from '../shell/toast.ts';
import { useScreen } from '../shell/useScreen.ts';
import { endJob, outcomeOf, refundOf, runEndingOf } from './endJob.ts';

/** A job of the page before this one: its run may still be going, and no card follows it. */
async function finishInherited({ jobId }: OpenJob): Promise<void> {
  const end = await endJob(jobId, outcomeOf(await runEndingOf(jobId)));
  if (end?.state === 'settled')
    showToast('The job you started earlier has finished.', {
      action: { label: 'Exported videos', run: () => useScreen.getState().show('history') },
    });
  else if (end)
    showToast(withRefund('The job you started earlier did not finish.', refundOf(end)), { tone: 'warn' });
}

async function tellAgain({ jobId, ending }: OpenJob): Promise<void> {
  const notice = ending && tokensHandedBack(refundOf(await endJob(jobId, ending)));
  if (notice) showToast(`A job did not finish. ${notice}`, { tone: 'warn' });
}

/** Ends the reservations that a reload, a closed window or an absent backend left open, and says how they ended. */
export function recoverOpenJobs(): () => void {
  const inherited = new Set(openJobs().map(({ jobId }) => jobId));
  return useAuth.subscribe(({ user, trouble }, before) => {
    const isBack = user && !trouble && (before.trouble || user.id !== before.user?.id);
    if (!isBack) return;
    for (const job of openJobs().filter(({ userId }) => userId === user.id)) {
      if (job.ending) void tellAgain(job);
      else if (inherited.delete(job.jobId)) void finishInherited(job);
    }
  });
}
