/*
 * Puts the plan held by an opened project into the work folder of the cameras it is asked for.
 * `seed` first checks the account, the number of cameras and the paths, then queues by folder,
 * gathers file facts, looks for an analysis already there, rebuilds the plan for the files as they
 * are now and writes it. Checks that can go stale during the awaits are made again just before the
 * write. Each way out has its own answer or falls back to "none".
 */
import { mkdirSync } from 'node:fs';
import { basename } from 'node:path';
import { bounded } from '../../../shared/general/bounded.ts';
import { engineCanReadPlan } from '../../../shared/multicam/engineCanReadPlan.ts';
import { type FootageFacts, planFootageChanged, type RigFacts } from '../../../shared/multicam/footage.ts';
import { parseMulticamAnalysis } from '../../../shared/multicam/parseAnalysis.ts';
import { rigFiles } from '../../../shared/multicam/rig.ts';
import type { Rig, SeedAnswer } from '../../../shared/records/multicam.ts';
import { createSerial } from '../../lanes/serial.ts';
import { writeFileAtomic } from '../../paths/writeFileAtomic.ts';
import type { HandleEntry } from '../../projects/files/handles.ts';
import { type MediaStats, STAT_LIMIT_MS } from '../../projects/files/mediaStats.ts';
import { matchPlanToRig } from '../plan/planMatching.ts';
import { parsePlanText } from '../plan/planMemo.ts';
import { readAnalysisAt } from '../plan/readAnalysisAt.ts';
import { TRANSCRIPT_CHECK_DEADLINE_MS } from '../plan/savedPlans.ts';
import { assertMulticamInputs, rigFromArg } from '../rigArguments.ts';
import { planPathOf, type RigFolders } from '../rigFolders.ts';
import type { HeldPlan } from './heldPlan.ts';
import { rebuildSeedPlanForRig } from './rebuildSeedPlan.ts';

export interface SeedingServices {
  folders: RigFolders;
  planRunLive(folder: string): boolean;
  stats: Pick<MediaStats, 'mayStat' | 'statFacts'>;
  /** The signed-in account's hash; nothing when there is none or the answer is late. */
  liveOwner(): Promise<string | null | undefined>;
}

/** Whether the folder has its own analysis of this very footage, which may be newer than the project's. */
async function hasOwnPlan(folder: string, rig: Rig, facts: RigFacts): Promise<boolean | 'unreadable'> {
  const own = await bounded(
    readAnalysisAt(planPathOf(folder)),
    TRANSCRIPT_CHECK_DEADLINE_MS,
    'unreadable' as const,
  );
  // Of the answers that are plain strings, only "unreadable", which a timeout gives too, is passed
  // on; any other means there is no plan to protect.
  if (typeof own === 'string') return own === 'unreadable' && own;
  return !!matchPlanToRig(own.cameras, rig) && !planFootageChanged(own.cameras, facts, 'changed');
}

/** Answers `seedAnalysis`, which puts an opened project's plan into its cameras' work folder. It never fails. */
export function createSeeding({ folders, planRunLive, stats, liveOwner }: SeedingServices) {
  const serial = createSerial();

  /** A paid analysis belongs to the account that saved it. */
  const isOwn = async ({ owner }: HeldPlan): Promise<boolean> =>
    owner !== null && owner === (await liveOwner());

  // Null as soon as one file can't be looked up in time: a plan can't be matched to a rig that is
  // known only in part.
  async function factsOf(rig: Rig): Promise<RigFacts | null> {
    const facts = new Map<string, FootageFacts>();
    for (const path of rigFiles(rig)) {
      const found = await bounded(stats.statFacts(path), STAT_LIMIT_MS, null);
      if (!found) return null;
      facts.set(path, { name: basename(path), ...found });
    }
    return facts;
  }

  async function seed(entry: HandleEntry, cameras: unknown): Promise<SeedAnswer> {
    const held = entry.plan;
    // Ownership is settled before the text is parsed. A plan without an owner belongs to nobody,
    // even when no account is signed in.
    const plan = held && (await isOwn(held)) ? parsePlanText(held.text) : null;
    const rig = rigFromArg(cameras);
    if (!held || !Array.isArray(plan?.cameras) || plan.cameras.length !== rig.length) return 'none';
    if (!rigFiles(rig).every(stats.mayStat)) return 'none';
    assertMulticamInputs(rigFiles(rig));
    const folder = folders.rigWorkdir(rig);

    // Seeds for the same folder take turns, so a second one sees what the first has written and
    // answers "kept".
    return serial(folder, async (): Promise<SeedAnswer> => {
      if (planRunLive(folder)) return 'busy';
      const facts = await factsOf(rig);
      const hasOwn = facts && (await hasOwnPlan(folder, rig, facts));
      // An analysis that couldn't be read may still be a good one, so it isn't overwritten.
      if (!facts || hasOwn === 'unreadable') return 'none';
      if (hasOwn) return 'kept';
      const rebuilt = rebuildSeedPlanForRig(plan, rig, facts);
      if (rebuilt === 'mismatch') return rebuilt;
      // Checked before writing, so that a plan which the app or the engine can't read doesn't end
      // up in the folder.
      if (!parseMulticamAnalysis(rebuilt) || !engineCanReadPlan(rebuilt)) return 'none';
      // During the awaits the user may have switched accounts, or a save may have dropped or
      // replaced the handle's plan; comparing the object itself catches both a missing and a new
      // one.
      if (!(await isOwn(held)) || entry.plan !== held) return 'none';
      // Nothing is awaited from here to the write, so no analysis can start in between.
      if (planRunLive(folder)) return 'busy';
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      writeFileAtomic(planPathOf(folder), JSON.stringify(rebuilt));
      return 'seeded';
    });
  }

  // A missing handle and whatever `seed` throws, bad camera arguments included, come out as
  // "none".
  return async (entry: HandleEntry | undefined, cameras: unknown): Promise<SeedAnswer> =>
    entry ? seed(entry, cameras).catch(() => 'none' as const) : 'none';
}
