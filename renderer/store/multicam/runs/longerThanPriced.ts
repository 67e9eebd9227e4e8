import { MULTICAM_QUOTE_STAGE } from '../../../../shared/multicam/limits.ts';
import { log } from '../../../lib/multicam/log.ts';
import { measuredKey } from '../../../lib/multicam/runs/pricing.ts';
import {
  longerThanPricedNotice,
  longerThanPricedStop,
  longerThanPricedUpdating,
} from '../../../lib/multicam/runs/runTexts.ts';
import { useAuth } from '../../account/useAuth.ts';
import { endJob } from '../../runs/endJob.ts';
import type { Context, PlanRun } from '../context.ts';
import { isOccupied, NO_RUN, restingStatus } from '../multicamState.ts';
import { runAnalyze } from './analyse.ts';
import { refreshOffer } from './offer.ts';

const handBack = (jobId: string) => endJob(jobId, { outcome: 'failed', stage: MULTICAM_QUOTE_STAGE });

/** Starts the analysis again at the measured price, but only once the first reservation is back. */
async function carryOn(context: Context, jobId: string, key: string, measuredSec: number): Promise<void> {
  const { get, set } = context;
  try {
    if (!(await handBack(jobId))) {
      log.warn('could not hand a reservation back; not carrying on at the measured price');
      return;
    }
    await useAuth.getState().refresh();
    if (measuredKey(get()) === key && !isOccupied(get()))
      await runAnalyze(context, { carryOn: true, notice: longerThanPricedNotice(measuredSec) });
  } finally {
    if (get().notice === longerThanPricedUpdating(measuredSec))
      set({ notice: longerThanPricedStop(measuredSec) });
  }
}

/** The engine stopped a paid run whose shoot is longer than its price. The app carries on by itself once. */
export async function onLongerThanPriced(
  context: Context,
  { shoot, isFollowUp }: PlanRun,
  measuredSec: number,
): Promise<void> {
  const { get, set, memory } = context;
  const { jobId, analysis, quoteVersion } = get();
  if (shoot) memory.measured = { ...shoot, measuredSec };
  const carriesOn = jobId !== null && shoot && !isFollowUp;
  set({
    ...NO_RUN,
    status: restingStatus(analysis),
    pct: 0,
    message: '',
    // The button must not show the old price until the new one lands.
    offer: null,
    offerFailed: false,
    quoteVersion: quoteVersion + 1,
    notice: (carriesOn ? longerThanPricedUpdating : longerThanPricedStop)(measuredSec),
  });
  void refreshOffer(context);
  if (carriesOn) await carryOn(context, jobId, shoot.key, measuredSec);
  else if (jobId) await handBack(jobId);
}
