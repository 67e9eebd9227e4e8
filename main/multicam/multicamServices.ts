/*
 * Builds the host objects of multi-camera work once and hands them to one another, so that they
 * share one set of folders and one record of claimed runs. The order of the calls is the order of
 * need: saved plans want the folders, masters want both, and launches want all of these besides
 * the engine and the policy.
 */
import type { DesktopApp } from '../../desktop/types.ts';
import { trackRun } from '../engine/trackRun.ts';
import type { JobPolicy } from '../policy/jobPolicy.ts';
import { createMasters } from './master/masters.ts';
import { createPlanEdits } from './plan/planEdits.ts';
import { createSavedPlans } from './plan/savedPlans.ts';
import { createRigFolders } from './rigFolders.ts';
import { createKeepAwake } from './runs/keepAwake.ts';
import { createLaunches } from './runs/launches.ts';
import type { PassServices } from './runs/multicamPass.ts';
import { createMulticamRuns } from './runs/multicamRuns.ts';

/** The host's side of Multi-cam. Each rig has a work folder that outlives its runs, with the engine's plan in it. */
export function createMulticamServices(app: DesktopApp, engine: PassServices, policy: JobPolicy) {
  const folders = createRigFolders(app.path('userData'));
  const claims = createMulticamRuns();
  const plans = createSavedPlans(folders);
  const masters = createMasters({ folders, plans, version: app.version, outputRoots: policy.outputRoots });
  const launches = createLaunches({
    ...{ engine, policy, folders, claims, plans, masters },
    keepAwake: createKeepAwake(() => app.system.keepAwake('Working on a multi-camera episode')),
    track: (run) => trackRun(app, run),
  });
  // The edits ask the same `claims` that the launches fill; with a record of their own they would
  // change a plan under a live run.
  return { folders, claims, plans, masters, launches, edits: createPlanEdits(folders, claims.planRunLive) };
}

export type MulticamServices = ReturnType<typeof createMulticamServices>;
