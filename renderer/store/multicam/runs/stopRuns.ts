import { errorText } from '../../../../shared/general/errorText.ts';
import { stopPaidRun } from '../../runs/launchPaidRun.ts';
import { showToast } from '../../shell/toast.ts';
import type { Context } from '../context.ts';
import { NO_RUN } from '../multicamState.ts';

/** Stops whatever runs for the rig that is about to change, and hands its tokens back. */
export function stopOwnedRun({ get, memory }: Context): void {
  const { runId, jobId, quietRun, status } = get();
  memory.run = null;
  memory.pressWait?.();
  if (!runId) return;
  void stopPaidRun({ runId, jobId });
  if (quietRun) return;
  showToast(
    status === 'rendering'
      ? "Stopped making the previous cameras' episode."
      : 'Stopped analysing the previous cameras; what it finished is kept.',
    { tone: 'warn' },
  );
}

export function cancelRun({ get, set, memory }: Context): void {
  memory.pressWait?.();
  const { runId, jobId, analysis } = get();
  if (!runId) return;
  void stopPaidRun({ runId, jobId });
  // Without its id, the error event of the killed run belongs to nobody.
  set({
    ...NO_RUN,
    pct: 0,
    message: '',
    error: null,
    restyleDeclined: null,
    status: analysis ? 'ready' : 'idle',
  });
}

/** Shows the failure of a launch in the mode's alert. */
export const reportFailure = ({ set }: Context, failure: unknown): void => set({ error: errorText(failure) });
