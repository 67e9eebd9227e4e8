import { lumvex } from '../../../../bridge/client.ts';
import { bounded } from '../../../../shared/general/bounded.ts';
import { isNum } from '../../../../shared/general/typeGuards.ts';
import { MULTICAM_MIN_CAMERAS } from '../../../../shared/multicam/limits.ts';
import { log } from '../../../lib/multicam/log.ts';
import type { CameraRig } from '../../../lib/multicam/rig/cameraRig.ts';
import {
  bridgeRig,
  engineOrderOf,
  type TranscriptState,
  transcriptOnDisk,
} from '../../../lib/multicam/runs/askHost.ts';
import {
  type AnalysisOffer,
  hasSeveralFileCameras,
  measuredKey,
  paidKeyOf,
  paidQuote,
  probeRig,
  sameShoot,
} from '../../../lib/multicam/runs/pricing.ts';
import { type Context, watchRig } from '../context.ts';
import { reorderRig } from '../plan.ts';

/** The longest that a press waits for a measurement. */
const MEASURE_WAIT_MS = 30 * 60_000;

export const transcriptState = async ({ memory }: Context, rig: CameraRig): Promise<TranscriptState> =>
  memory.paidNextFor === paidKeyOf(rig) ? 'no' : transcriptOnDisk(rig);

export function stopMeasuring({ memory }: Context): void {
  const stopped = memory.measuring;
  memory.measuring = null;
  if (stopped)
    lumvex()
      .multicamMeasureStop(stopped.rig)
      .catch(() => {});
}

/** Has the engine find the true length of a shoot with several files for a camera; null: none is being priced. */
function measureInBackground(context: Context, rig: CameraRig, probedSec: number | null): void {
  const { memory } = context;
  const shoot =
    probedSec !== null && hasSeveralFileCameras(rig) ? { key: measuredKey(rig), probedSec } : null;
  if (!shoot || !sameShoot(memory.measuring, shoot)) stopMeasuring(context);
  if (
    !shoot ||
    memory.measuring ||
    sameShoot(memory.measured, shoot) ||
    sameShoot(memory.measureFailedFor, shoot)
  )
    return;

  const done: Promise<void> = lumvex()
    .multicamMeasure(bridgeRig(rig))
    .catch(() => null)
    .then((seconds) => {
      if (memory.measuring?.done !== done) return;
      memory.measuring = null;
      if (isNum(seconds) && seconds > 0) {
        memory.measured = { ...shoot, measuredSec: Math.ceil(seconds) };
        void refreshOffer(context);
      } else {
        memory.measureFailedFor = shoot;
        log.warn('the shoot could not be measured; it is priced on its files');
      }
    });
  memory.measuring = { ...shoot, rig: bridgeRig(rig), done };
}

/** Holds a press back until the measurement of its rig has ended. */
export async function waitForMeasurement({ set, memory }: Context, key: string): Promise<'go' | 'cancelled'> {
  const { measuring } = memory;
  if (measuring?.key !== key) return 'go';
  set({ measuringPress: true });
  const ended = new Promise<'go' | 'cancelled'>((resolve) => {
    memory.pressWait = () => resolve('cancelled');
    void measuring.done.then(() => resolve('go'));
  });
  const answer = await bounded(ended, MEASURE_WAIT_MS, 'go' as const);
  memory.pressWait = null;
  set({ measuringPress: false });
  return answer;
}

async function offerOf(
  context: Context,
  rig: CameraRig,
  onProbed: (probedSec: number | null) => void,
): Promise<AnalysisOffer> {
  const transcript = await transcriptState(context, rig);
  const probe = transcript === 'no' ? await probeRig(rig, context.memory.measured) : null;
  onProbed(probe?.missing === null ? probe.probedSec : null);
  if (!probe) return { missing: null, cost: 0, ...(transcript === 'unreadable' && { unreadable: true }) };
  return { missing: probe.missing, cost: probe.missing === null ? await paidQuote(probe.seconds) : 0 };
}

/** Prices the next analysis. Of overlapping calls only the newest writes. */
export async function refreshOffer(context: Context): Promise<void> {
  const { get, set, memory } = context;
  const request = {};
  memory.newestOffer = request;
  if (get().cameras.length < MULTICAM_MIN_CAMERAS) {
    stopMeasuring(context);
    set({ offer: null, offerFailed: false });
    return;
  }
  const swapped = watchRig(context);
  const isCurrent = () => memory.newestOffer === request && !swapped();
  try {
    const asked = get();
    const order = await engineOrderOf(asked);
    // An order that the user chose meanwhile stands.
    if (!isCurrent() || get().cameras !== asked.cameras) return;
    reorderRig(context, order);
    const rig = get();
    const offer = await offerOf(context, rig, (probedSec) => {
      if (isCurrent()) measureInBackground(context, rig, probedSec);
    });
    if (isCurrent()) set({ offer, offerFailed: false });
  } catch {
    if (isCurrent()) set({ offer: null, offerFailed: true });
  }
}
