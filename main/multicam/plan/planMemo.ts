import { readFile, stat } from 'node:fs/promises';
import { BoundedMap } from '../../../shared/general/boundedMap.ts';
import { parseJson } from '../../../shared/general/parseJson.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { isRec } from '../../../shared/general/typeGuards.ts';
import { engineCanReadPlan } from '../../../shared/multicam/engineCanReadPlan.ts';
import type { PlanCamera } from '../../../shared/multicam/footage.ts';
import { isMissing } from '../../paths/isMissing.ts';
import { planCameras } from './planMatching.ts';
import { planRecutWork, type RecutWork } from './recutWork.ts';

const PLAN_MEMO_MAX = 8;

/** What the page's frequent questions need of a plan, which itself holds hours of words. */
export interface PlanMemo {
  size: number;
  mtimeMs: number;
  /** Null when the engine can't read the plan. */
  cameras: PlanCamera[] | null;
  hasTranscript: boolean;
  work: RecutWork | null;
}

export type NoPlan = 'absent' | 'unreadable';

/** A plan that isn't there is made anew, at a price; one on a drive that fails must not be. */
export const whyNoPlan = (error: unknown): NoPlan => (isMissing(error) ? 'absent' : 'unreadable');

/** Null for a text that isn't a JSON object. */
export function parsePlanText(text: string): Record<string, unknown> | null {
  const plan = parseJson(text);
  return isRec(plan) ? plan : null;
}

/** Answers `readPlanMemo`, which reads a plan again only when its size or time has changed. */
export function createPlanMemos() {
  const memos = new BoundedMap<string, PlanMemo>(PLAN_MEMO_MAX);
  const reads = createSingleFlight<PlanMemo | NoPlan>();

  async function read(path: string): Promise<PlanMemo> {
    const { size, mtimeMs } = await stat(path);
    const known = memos.get(path);
    if (known?.size === size && known.mtimeMs === mtimeMs) return known;
    const plan = parsePlanText(await readFile(path, 'utf8'));
    const cameras = engineCanReadPlan(plan) ? planCameras(plan) : null;
    const hasTranscript = cameras !== null && isRec(plan?.stages) && plan.stages.transcribe === true;
    const memo = { size, mtimeMs, cameras, hasTranscript, work: planRecutWork(plan) };
    memos.set(path, memo);
    return memo;
  }

  return (path: string): Promise<PlanMemo | NoPlan> => reads.run(path, () => read(path).catch(whyNoPlan));
}
