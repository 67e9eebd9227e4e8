// Whether another cut style can be cut from the saved work, or needs the cameras decoded again.
import { isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { cameraFiles } from '../../../shared/multicam/cameras.ts';
import { hasScores, trustedSampledWide } from '../../../shared/multicam/sampledCut.ts';
import { planCameras } from './planMatching.ts';

export interface RecutWork {
  activity: boolean;
  arbitrate: boolean;
  hasScores: boolean;
  /** The wide camera of a cut from samples; null for any other plan. */
  sampledWide: number | null;
  autoWide: number | null;
  /** The files of each camera. */
  files: string[][];
}

interface RecutAsk {
  wide: number | null;
  /** The style needs every frame read. */
  dense: boolean;
}

export function planRecutWork(plan: unknown): RecutWork | null {
  const cameras = planCameras(plan);
  if (!cameras || !isRec(plan) || !isRec(plan.stages)) return null;
  return {
    activity: plan.stages.activity === true,
    arbitrate: plan.stages.arbitrate === true,
    hasScores: hasScores(plan),
    sampledWide: trustedSampledWide(plan, cameras.length),
    autoWide: Number.isInteger(plan.autoWide) ? (plan.autoWide as number) : null,
    files: cameras.map(cameraFiles),
  };
}

/** What the page's pick asks of the saved work; null for a pick that is malformed. */
export function recutAskFor(work: RecutWork, leads: readonly string[], pick: unknown): RecutAsk | null {
  const { widePath, street, reactions } = isRec(pick) ? pick : {};
  if (typeof street !== 'boolean' || typeof reactions !== 'boolean') return null;
  if (widePath !== null && !(isStr(widePath) && leads.includes(widePath))) return null;
  const dense = reactions || street;
  if (widePath === null) return { wide: work.autoWide, dense };
  const picked = work.files.findIndex((files) => files.includes(widePath));
  return { wide: picked < 0 ? null : picked, dense };
}

export function recutWork(work: RecutWork, hasEnvelopes: boolean, ask: RecutAsk | null): 'cut' | 'decode' {
  if (work.files.length === 0 || !work.activity || !work.arbitrate || !hasEnvelopes) return 'decode';
  const samplesWillDo = work.sampledWide !== null && ask?.dense === false && ask.wide === work.sampledWide;
  return work.hasScores || samplesWillDo ? 'cut' : 'decode';
}
