import { resolve } from 'node:path';
import { MEASURED_FILE } from '../../shared/multicam/workFiles.ts';
import { readShootJob } from '../multicam/shootJob.ts';
import { replaceFile, reusablePlan } from '../multicam/shootPlan.ts';
import { openShootRun } from '../multicam/shootRun.ts';
import { syncShoot } from '../multicam/sync/syncShoot.ts';
import type { Pass } from '../protocol/pass.ts';

/** Pass "measure": how long a shoot is, gaps between its files included. The analysis carries on from its syncing. */
export const measureShoot: Pass = async (context) => {
  const { workFolder, signal } = context;
  const { rig } = readShootJob(context.job);
  const plan = (await reusablePlan(workFolder, rig)) ?? (await syncShoot(openShootRun(context), rig));
  const file = resolve(workFolder, MEASURED_FILE);
  await replaceFile(file, JSON.stringify({ spanSec: plan.masterSpan.end }), signal);
  return { outputs: [file] };
};
