import { resolve } from 'node:path';
import { MULTICAM_QUOTE_STAGE } from '../../shared/multicam/limits.ts';
import { MULTICAM_LONGER_THAN_QUOTED, RECUT_PLAN_UNREADABLE } from '../../shared/multicam/messages.ts';
import { hasScores } from '../../shared/multicam/sampledCut.ts';
import { ANALYSIS_FILE } from '../../shared/multicam/workFiles.ts';
import { cutShoot } from '../multicam/cut/cutShoot.ts';
import { placedFiles } from '../multicam/placement.ts';
import { hasPreview, makePreview } from '../multicam/render/previews.ts';
import { readShootJob, type ShootJob } from '../multicam/shootJob.ts';
import { checkFootage, replaceFile, reusablePlan, type ShootPlan } from '../multicam/shootPlan.ts';
import { openShootRun, type ShootRun } from '../multicam/shootRun.ts';
import { cameraLevels } from '../multicam/speakers/cameraLevels.ts';
import { hearShoot } from '../multicam/speakers/hearShoot.ts';
import { seatSpeakers } from '../multicam/speakers/seatSpeakers.ts';
import { sightsOf } from '../multicam/speakers/sights.ts';
import { watchInFull, watchSamples } from '../multicam/speakers/watchCameras.ts';
import { envelopesOf, syncShoot } from '../multicam/sync/syncShoot.ts';
import { type Pass, PassError, type PassResult } from '../protocol/pass.ts';

/** The page and the engine may read a file's length a little differently. */
const QUOTE_SLACK_SEC = 1;

function checkQuote({ masterSpan }: ShootPlan, { quotedSec }: ShootJob): void {
  if (quotedSec !== null && masterSpan.end > quotedSec + QUOTE_SLACK_SEC)
    throw new PassError(
      MULTICAM_QUOTE_STAGE,
      `${MULTICAM_LONGER_THAN_QUOTED}: ${Math.ceil(masterSpan.end)} s`,
    );
}

/**
 * Does what a synced plan still lacks, and cuts it in the job's style.
 * 1. Hears the sound camera, and tells the speakers apart by voice and seat.
 * 2. Looks at the cameras: in full, or for the fast cut only in samples.
 * 3. Makes a preview of each camera that the page can't play by itself.
 * The plan is saved after each, with the last cut still in it, so that a stopped run loses only the step it was in.
 */
async function carryOn(run: ShootRun, job: ShootJob, synced: ShootPlan): Promise<PassResult> {
  const file = resolve(run.workFolder, ANALYSIS_FILE);
  let plan = synced;
  const save = async (
    stage: string,
    change: Partial<ShootPlan>,
    stages: ShootPlan['stages'],
  ): Promise<void> => {
    plan = { ...plan, ...change, stages: { ...(change.stages ?? plan.stages), ...stages } };
    await checkFootage(plan, stage);
    await replaceFile(file, JSON.stringify(plan), run.signal);
  };
  const files = placedFiles(plan);
  const levels = cameraLevels(files, await envelopesOf(run, files), plan.masterSpan.end);

  if (!plan.stages.transcribe) {
    const words = seatSpeakers(await hearShoot(run, plan), levels, plan.sessions ?? [plan.masterSpan]);
    await save('transcribe', { words }, { transcribe: true });
  }
  // Each stage is reported, also one that an earlier run did: the page counts its time until the next one comes.
  run.progress('transcribe', 1);

  const lackingPreview = () =>
    [...plan.cameras.keys()].filter(
      (camera) => !job.proxyless.includes(camera) && !hasPreview(plan.cameras[camera]!),
    );
  const previews = job.deferPreviews ? [] : lackingPreview();
  const inFull = !job.fastCut || job.style.reactions || job.slowZoom;
  const mustWatch = inFull ? !hasScores(plan) : !sightsOf(plan);
  const watchShare = mustWatch ? 1 / (1 + previews.length / (inFull ? plan.cameras.length : 0.1)) : 0;
  run.progress('activity', 0);
  if (mustWatch) {
    const watch = inFull ? watchInFull : watchSamples;
    await save('activity', await watch(run, plan, (done) => run.progress('activity', watchShare * done)), {
      activity: true,
    });
  }
  for (const [index, camera] of previews.entries()) {
    const proxyPath = await makePreview(run, plan, camera, (done) =>
      run.progress('activity', watchShare + ((1 - watchShare) * (index + done)) / previews.length),
    );
    await save(
      'activity',
      { cameras: plan.cameras.with(camera, { ...plan.cameras[camera]!, proxyPath }) },
      {},
    );
  }

  run.progress('arbitrate', 0);
  const cut = cutShoot(plan, levels, sightsOf(plan)!, job.style);
  await save('arbitrate', cut, { activity: true, proxy: lackingPreview().length === 0 });
  run.emit.stage('done', 1, 'the cut is ready');
  return { outputs: [file] };
}

/** Pass "all" of Multi-cam: puts the cameras in step, hears and watches them, and cuts between them. */
export const analyseShoot: Pass = async (context) => {
  const run = openShootRun(context);
  const job = readShootJob(context.job);
  run.progress('ingest', 0);
  const plan = (await reusablePlan(run.workFolder, job.rig)) ?? (await syncShoot(run, job.rig));
  run.progress('sync', 1);
  checkQuote(plan, job);
  return carryOn(run, job, plan);
};

/** Pass "recut": the same from a saved transcript, which is what makes it free. */
export const recutShoot: Pass = async (context) => {
  const job = readShootJob(context.job);
  const plan = await reusablePlan(context.workFolder, job.rig);
  if (!plan?.stages.transcribe) throw new PassError('recut', RECUT_PLAN_UNREADABLE);
  return carryOn(openShootRun(context), job, plan);
};
