import { constants, existsSync, statSync } from 'node:fs';
import { access, link, mkdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { dirname, join, parse } from 'node:path';
import {
  DISK_FULL,
  folderFull,
  isDiskFull,
  isTooLarge,
  videoTooLarge,
} from '../../../shared/errors/diskFull.ts';
import { bounded } from '../../../shared/general/bounded.ts';
import { errorText } from '../../../shared/general/errorText.ts';
import { isStr } from '../../../shared/general/typeGuards.ts';
import { videoName } from '../../../shared/job/outputPaths.ts';
import { rigFiles, rigLeads } from '../../../shared/multicam/rig.ts';
import type { MulticamJob, Rig } from '../../../shared/records/multicam.ts';
import { copyClaimed } from '../../engine/claimedCopy.ts';
import { createSerial } from '../../lanes/serial.ts';
import { isSameFile, isWithin, leadsWithinAny } from '../../paths/guards.ts';
import { writeFileAtomic } from '../../paths/writeFileAtomic.ts';
import { remapJob } from '../engineJob.ts';
import { parsePlanText } from '../plan/planMemo.ts';
import { type SavedPlans, TRANSCRIPT_CHECK_DEADLINE_MS } from '../plan/savedPlans.ts';
import { assertJobRig } from '../rigArguments.ts';
import { masterPathOf, planPathOf, type RigFolders } from '../rigFolders.ts';
import { masterKey } from './masterKey.ts';

const stampPathOf = (folder: string): string => join(folder, 'master.json');

/** Notes beside the master what it was made from. */
export function stampMaster(folder: string, key: string): void {
  const { size, mtimeMs } = statSync(masterPathOf(folder));
  writeFileAtomic(stampPathOf(folder), JSON.stringify({ key, size, mtimeMs }));
}

async function isStampedWith(folder: string, key: string): Promise<boolean> {
  try {
    const stamp = JSON.parse(await readFile(stampPathOf(folder), 'utf8'));
    const { size, mtimeMs } = await stat(masterPathOf(folder));
    return stamp.key === key && stamp.size === size && stamp.mtimeMs === mtimeMs;
  } catch {
    return false;
  }
}

async function copyWhole(from: string, to: string, diskFull: string): Promise<void> {
  const partial = `${to}.part`;
  try {
    // A link that is left under this name would take the copy somewhere else.
    await rm(partial, { force: true });
    await copyClaimed(from, partial);
    await rename(partial, to);
  } catch (error) {
    await rm(partial, { force: true }).catch(() => {});
    const reason = errorText(error);
    if (isTooLarge(reason)) throw new Error(videoTooLarge(dirname(to)), { cause: error });
    throw isDiskFull(reason) ? new Error(diskFull, { cause: error }) : error;
  }
}

interface MastersSettings {
  folders: RigFolders;
  plans: SavedPlans;
  version: string;
  outputRoots(): string[];
}

/** The rendered episodes in the work folders: whether one is still what a job asks for, and copies of it. */
export function createMasters({ folders, plans, version, outputRoots }: MastersSettings) {
  // Two copies to one place at once, as after a reload, would take each other's unfinished file.
  const inTurn = createSerial();
  const copyInTurn = (from: string, to: string, diskFull = DISK_FULL) =>
    inTurn(to, () => copyWhole(from, to, diskFull));

  /** Of a job in the plan's camera order; null when the plan can't be read in time. */
  function masterKeyFor(folder: string, job: MulticamJob): Promise<string | null> {
    const key = readFile(planPathOf(folder), 'utf8')
      .then(parsePlanText)
      .then((plan) => plan && masterKey(job, plan, version))
      .catch(() => null);
    return bounded(key, TRANSCRIPT_CHECK_DEADLINE_MS, null);
  }

  /** Null without a plan of this very footage. */
  async function masterFacts(job: unknown): Promise<{ folder: string; key: string } | null> {
    const plan = await plans.reusablePlan(assertJobRig(job));
    if (typeof plan === 'string') return null;
    const key = await masterKeyFor(plan.folder, remapJob(job as MulticamJob, rigLeads(plan.ordered)));
    return key ? { folder: plan.folder, key } : null;
  }

  return {
    masterKeyFor,

    async isFresh(job: unknown): Promise<boolean> {
      const facts = await masterFacts(job);
      return facts !== null && isStampedWith(facts.folder, facts.key);
    },

    /** The same master always gives the same file, so that Clips finds its highlights again. */
    async episodeCopy(rig: Rig): Promise<string> {
      const master = masterPathOf(folders.rigWorkdir(rig));
      const { size, mtimeMs } = await stat(master);
      const name = videoName(`${parse(rig[0]![0]!).name}-episode`);
      const copy = join(folders.episodes, `${Math.round(mtimeMs)}-${size}`, name);
      if (existsSync(copy)) return copy;
      await mkdir(dirname(copy), { recursive: true });
      // A hard link costs nothing, and stays as it is when a render renames a new master into place.
      await link(master, copy).catch(() => copyInTurn(master, copy));
      return copy;
    },

    async exportMaster(job: unknown, destination: unknown): Promise<'copied' | 'stale'> {
      if (!isStr(destination) || !/\.mp4$/i.test(destination))
        throw new Error('Choose a file name that ends in .mp4.');
      const folder = dirname(destination);
      // Asked now: with a stale master, the copy comes only after minutes of rendering.
      const takesFiles = await access(folder, constants.W_OK).then(
        () => true,
        () => false,
      );
      if (!takesFiles || !leadsWithinAny(outputRoots(), destination))
        throw new Error("The episode can't be saved there. Choose another folder.");
      const rig = assertJobRig(job);
      if (isWithin(folders.root, destination))
        throw new Error("Choose another folder: the episode can't be saved inside the app's work folder.");
      if (
        rigFiles(rig).some((file) => isSameFile(file, destination) || isSameFile(file, `${destination}.part`))
      )
        throw new Error("Choose another file: the episode can't be saved over one of its cameras.");
      const facts = await masterFacts(job);
      if (!facts) return 'stale';
      const master = masterPathOf(facts.folder);
      if (isSameFile(master, destination))
        throw new Error("Choose another file: the episode can't be saved over the app's working copy.");
      if (!(await isStampedWith(facts.folder, facts.key))) return 'stale';
      await copyInTurn(master, destination, folderFull(folder));
      return 'copied';
    },
  };
}

export type Masters = ReturnType<typeof createMasters>;
