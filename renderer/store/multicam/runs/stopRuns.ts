import { errorText } from '../../../../shared/general/errorText.ts';
import { stopPaidRun } from '../../runs/launchPaidRun.ts';
import { showToast } from '../../shell/toast.ts';
import type { Context } from '../context.ts';
import { NO_RUN } from '../multicamState.ts';

export function clearRecutTimer({ memory }: Context): void {
  clearTimeout(memory.recutTimer?.timer);
  memory.recutTimer = null;
}

/** Forgets a quiet run and the wait for one. Its engine is stopped by whoever stops the owned run. */
export function cancelLiveRecut(context: Context): void {
  const { get, set, memory } = context;
  clearRecutTimer(context);
  clearTimeout(memory.quietWatchdog);
  memory.liveRun = null;
  const { quietRun, buildingPreviews, restyleDeclined } = get();
  if (quietRun || buildingPreviews || restyleDeclined)
    set({ quietRun: false, buildingPreviews: false, restyleDeclined: null });
}

/** The next render that ends goes nowhere: neither into a file nor to Clips. */
export function dropOwedRender({ get, set, memory }: Context): void {
  memory.pendingExport = null;
  memory.failedToClips = false;
  if (get().pendingToClips) set({ pendingToClips: false });
}

/** Stops whatever runs for the rig that is about to change, and hands its tokens back. */
export function stopOwnedRun(context: Context): void {
  const { runId, jobId, quietRun, status, stageLog } = context.get();
  context.memory.fullFirst = null;
  context.memory.pressWait?.();
  dropOwedRender(context);
  cancelLiveRecut(context);
  if (!runId) return;
  void stopPaidRun({ runId, jobId });
  if (quietRun) return;
  const wasRender = status === 'rendering' || stageLog.some(({ key }) => key === 'render');
  showToast(
    wasRender
      ? "Stopped making the previous cameras' episode."
      : 'Stopped analysing the previous cameras; what it finished is kept.',
    { tone: 'warn' },
  );
}

export function cancelRun(context: Context): void {
  const { get, set, memory } = context;
  memory.pressWait?.();
  memory.pendingExport = null;
  memory.fullFirst = null;
  const { runId, jobId, analysis } = get();
  if (!runId) return;
  cancelLiveRecut(context);
  void stopPaidRun({ runId, jobId });
  // Without its id, the error event of the killed run belongs to nobody.
  set({
    ...NO_RUN,
    pct: 0,
    message: '',
    error: null,
    pendingToClips: false,
    status: analysis ? 'ready' : 'idle',
  });
}

/** Shows the failure of a launch in the mode's alert. */
export function reportFailure({ get, set, memory }: Context, failure: unknown): void {
  memory.failedToClips = memory.pendingExport === null && get().pendingToClips;
  memory.pendingExport = null;
  memory.fullFirst = null;
  set({ error: errorText(failure), pendingToClips: false });
}
