import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { bounded } from '../../../shared/general/bounded.ts';
import { rigFiles, rigLeads } from '../../../shared/multicam/rig.ts';
import { envelopeName } from '../../../shared/multicam/workFiles.ts';
import type { MulticamAnalysis, RecutVerdict, Rig } from '../../../shared/records/multicam.ts';
import { dropMissingMulticamProxies } from '../../media/sweeps/missingProxies.ts';
import { planPathOf, type RigFolders } from '../rigFolders.ts';
import { leadAnalysis, reusableOrder } from './planMatching.ts';
import { createPlanMemos, type NoPlan, type PlanMemo } from './planMemo.ts';
import { readAnalysisAt } from './readAnalysisAt.ts';
import { recutAskFor, recutWork } from './recutWork.ts';
import { footageChanged, rigFacts } from './rigFacts.ts';

/** A slow or sleeping drive holds no answer up for longer. */
export const TRANSCRIPT_CHECK_DEADLINE_MS = 8000;

/** The environment variable that keeps a cut from samples from being re-cut quickly. */
const FAST_CUT_KILL_SWITCH = 'LUMVEX_NO_FAST_CUT';

/** A saved plan that the engine would carry on from. */
interface ReusablePlan {
  folder: string;
  memo: PlanMemo;
  /** The rig in the plan's order. */
  ordered: Rig;
}

const hasEnvelopes = (folder: string, files: Rig): Promise<boolean> =>
  Promise.all(
    files.flatMap((paths, camera) =>
      paths.map((_, segment) => access(join(folder, envelopeName(camera, segment)))),
    ),
  ).then(
    () => true,
    () => false,
  );

/** Answers the page's questions about the plan that a rig has saved. */
export function createSavedPlans({ existingRigWorkdir }: RigFolders) {
  const readPlanMemo = createPlanMemos();

  async function findReusable(rig: Rig): Promise<ReusablePlan | NoPlan> {
    const folder = await existingRigWorkdir(rig);
    if (!folder) return 'absent';
    const memo = await readPlanMemo(planPathOf(folder));
    if (typeof memo === 'string') return memo;
    const ordered = reusableOrder(rig, memo.cameras, await rigFacts(rigFiles(rig)));
    return ordered ? { folder, memo, ordered } : 'absent';
  }

  const inTime = <T>(pending: Promise<T>) =>
    bounded(pending, TRANSCRIPT_CHECK_DEADLINE_MS, 'unreadable' as const);
  const reusablePlan = (rig: Rig) => inTime(findReusable(rig));

  async function recutVerdict(rig: Rig, pick: unknown): Promise<RecutVerdict> {
    const plan = await findReusable(rig);
    if (plan === 'unreadable') return plan;
    if (plan === 'absent' || !plan.memo.hasTranscript) return 'none';
    const { work } = plan.memo;
    if (!work) return 'decode';
    const ask = process.env[FAST_CUT_KILL_SWITCH] ? null : recutAskFor(work, rigLeads(rig), pick);
    return recutWork(work, await hasEnvelopes(plan.folder, work.files), ask);
  }

  return {
    reusablePlan,

    /** The leads in the order in which the engine counts the cameras; null when the saved plan can't be read. */
    async engineOrderFor(rig: Rig): Promise<string[] | null> {
      const plan = await reusablePlan(rig);
      return plan === 'unreadable' ? null : rigLeads(plan === 'absent' ? rig : plan.ordered);
    },

    async transcriptCheck(rig: Rig): Promise<boolean | 'unreadable'> {
      const plan = await reusablePlan(rig);
      return plan === 'unreadable' ? plan : plan !== 'absent' && plan.memo.hasTranscript;
    },

    recutCheck: (rig: Rig, pick: unknown): Promise<RecutVerdict> => inTime(recutVerdict(rig, pick)),

    async readAnalysis(rig: Rig): Promise<MulticamAnalysis | null> {
      const folder = await existingRigWorkdir(rig);
      const analysis = folder ? await readAnalysisAt(planPathOf(folder)) : 'absent';
      if (typeof analysis === 'string' || (await footageChanged(analysis.cameras))) return null;
      return dropMissingMulticamProxies(leadAnalysis(analysis, rig));
    },
  };
}

export type SavedPlans = ReturnType<typeof createSavedPlans>;
