import { randomBytes } from 'node:crypto';
import { basename } from 'node:path';
import { bounded } from '../../../shared/general/bounded.ts';
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';
import { rigFiles } from '../../../shared/multicam/rig.ts';
import {
  PROJECT_MAX_BYTES,
  type ProjectDraft,
  type ProjectFile,
} from '../../../shared/records/projectFile.ts';
import { getLogger } from '../../logging/logger.ts';
import type { HandleEntry } from '../../projects/files/handles.ts';
import { WRITE_BOUND_MS } from '../../projects/files/mediaStats.ts';
import { holdsRig, mediaPath, rigPaths, sectionCameraIds, sectionOf, withoutPlan } from './heldPlan.ts';
import { createSeeding, type SeedingServices } from './seedAnalysis.ts';
import { createWorkdirPlans } from './workdirPlans.ts';

/** A plan is paid for, and its work folder is a cache on one machine, so a Multi-cam project file carries it along. */
export function createProjectPlans(services: SeedingServices) {
  const workdirPlanText = createWorkdirPlans(services.folders);
  /** Projects whose plan didn't fit at their last write: every autosave would else warn again. */
  const oversized = new Set<string>();

  function withPlanText(file: ProjectFile, planText: string, path: string): string | null {
    // The plan is put in as text: parsing hours of words for every autosave would hold the host up.
    const nonce = randomBytes(16).toString('hex');
    const text = JSON.stringify({ ...file, multicam: { ...sectionOf(file), plan: nonce } }).replace(
      `"${nonce}"`,
      () => planText,
    );
    if (Buffer.byteLength(text) <= PROJECT_MAX_BYTES) return text;
    const megabytes = Math.round(Buffer.byteLength(planText) / 1e6);
    if (!oversized.has(path))
      getLogger('main').warn(
        `project ${basename(path)}: its Multi-cam analysis (${megabytes} MB) would take it over 64 MB, so it is saved without it`,
      );
    return null;
  }

  return {
    seedAnalysis: createSeeding(services),

    /** Keeps an opened project's plan with its handle, unless it is another account's. Answers what the page may see. */
    hold(project: ProjectFile, entry: HandleEntry, relPaths: Record<string, string>): ProjectFile {
      const plan = sectionOf(project)?.plan;
      if (plan !== undefined && (entry.account === null || entry.account === project.owner)) {
        const places = sectionCameraIds(project).map((ids) =>
          ids.map((id) => [mediaPath(project, id), relPaths[id] ?? []].flat()),
        );
        entry.plan = { text: JSON.stringify(plan), owner: entry.owner, places };
      }
      return withoutPlan(project);
    },

    /** Save As: the new file gets the plan that the newest handle of this account holds for the same cameras. */
    adoptHeldPlan(
      entry: HandleEntry,
      draft: ProjectDraft,
      owner: string | null | undefined,
      issued: readonly HandleEntry[],
    ): void {
      const rig = rigPaths(draft);
      entry.plan = issued.findLast(({ plan }) => owner && plan?.owner === owner && holdsRig(plan, rig))?.plan;
    },

    /** A project file's text, with its plan. `late`: the work folder didn't answer in time, so the page writes again. */
    async serialise(completed: ProjectFile, entry: HandleEntry): Promise<{ text: string; late: boolean }> {
      const file = withoutPlan(completed);
      const rig = rigPaths(file);
      if (entry.plan && (entry.plan.owner !== file.owner || !holdsRig(entry.plan, rig)))
        entry.plan = undefined;
      const mayLook = rig.length >= MULTICAM_MIN_CAMERAS && rigFiles(rig).every(services.stats.mayStat);
      const saved = mayLook ? await bounded(workdirPlanText(rig), WRITE_BOUND_MS, undefined) : null;
      const planText = saved ?? entry.plan?.text;
      const text = planText ? withPlanText(file, planText, entry.path) : null;
      if (planText && !text) oversized.add(entry.path);
      else oversized.delete(entry.path);
      return { text: text ?? JSON.stringify(file), late: saved === undefined };
    },
  };
}
