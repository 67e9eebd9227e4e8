import { join } from 'node:path';
import { camerasFor } from '../../shared/multicam/cameras.ts';
import { SLOW_ZOOM_NEEDS_FULL } from '../../shared/multicam/messages.ts';
import { hasScores } from '../../shared/multicam/sampledCut.ts';
import { MASTER_PARTS } from '../../shared/multicam/workFiles.ts';
import type { Shot } from '../../shared/records/multicam.ts';
import { OUTPUT_SIZES, pictureEncoding } from '../compose/encoding.ts';
import { checkDestination } from '../compose/plan/checkDestination.ts';
import { outputRate } from '../compose/plan/frameRate.ts';
import { renderFailure } from '../compose/renderFailure.ts';
import { type PlacedFile, placedFiles } from '../multicam/placement.ts';
import { encodeShots } from '../multicam/render/encodeShots.ts';
import { outputSize } from '../multicam/render/outputSize.ts';
import type { PlayedShot } from '../multicam/render/shotParts.ts';
import { slowZoomOver } from '../multicam/render/slowZoom.ts';
import { inScratchFolder } from '../multicam/scratchFolder.ts';
import { readShootJob } from '../multicam/shootJob.ts';
import { checkFootage, readShootPlan, type ShootPlan } from '../multicam/shootPlan.ts';
import { openShootRun } from '../multicam/shootRun.ts';
import { type Pass, PassError } from '../protocol/pass.ts';

type CameraShot = Omit<Shot, 'reason'>;

/** The shots end to end. Words cut out of a shot leave several on one camera: the zoom runs on through them. */
function playedShots(shots: readonly CameraShot[], plan: ShootPlan, slowZoom: boolean): PlayedShot[] {
  const angles: CameraShot[][] = [];
  for (const shot of shots.filter(({ start, end }) => end > start)) {
    if (angles.at(-1)?.[0]?.camera === shot.camera) angles.at(-1)!.push(shot);
    else angles.push([shot]);
  }
  let next = 0;
  return angles.flatMap((angle) => {
    const { camera, start } = angle[0]!;
    const zoom = slowZoom
      ? slowZoomOver({ start, end: angle.at(-1)!.end }, plan.subjects?.[camera])
      : undefined;
    return angle.map((shot) => {
      const at = next;
      next += shot.end - shot.start;
      return {
        start: shot.start,
        end: shot.end,
        at,
        cameras: camerasFor(plan.cameras, camera),
        zoom,
      };
    });
  });
}

/** The file that is seen longest gives the master its shape and its frame rate. */
function mostSeen(files: readonly PlacedFile[], shots: readonly PlayedShot[]): number {
  const seenSec = files.map((file) =>
    shots
      .filter(({ cameras }) => cameras[0] === file.camera)
      .reduce(
        (sum, { start, end }) => sum + Math.max(0, Math.min(end, file.end) - Math.max(start, file.start)),
        0,
      ),
  );
  return seenSec.indexOf(Math.max(...seenSec));
}

/** Pass "render": the episode, from the job's shots or else the plan's. */
export const renderMaster: Pass = async (context) => {
  const run = openShootRun(context);
  const job = readShootJob(context.job);
  const output = job.outputPath;
  run.progress('render', 0);
  if (!output) throw new PassError('render', 'The job of this run names no file for the episode.');
  const plan = await readShootPlan(run.workFolder, job.rig);
  if (!plan) throw new PassError('render', 'These cameras have no saved analysis. Analyse them again.');
  await checkFootage(plan, 'render');
  if (job.slowZoom && !hasScores(plan)) throw new PassError('render', SLOW_ZOOM_NEEDS_FULL);
  const shots = playedShots(job.shots.length > 0 ? job.shots : plan.shots, plan, job.slowZoom);
  if (shots.length === 0) throw new PassError('render', 'Nothing of the cut is left to make an episode of.');

  const files = placedFiles(plan);
  const paths = files.map(({ path }) => path);
  try {
    await checkDestination(output);
    const videos = (await run.probeAll(paths)).map(({ media }) => media.video);
    const main = videos[mostSeen(files, shots)]!;
    const rate = outputRate([main], job.fps);
    await inScratchFolder(join(run.workFolder, MASTER_PARTS), (folder) =>
      encodeShots(run, plan, {
        ...{ shots, rate, folder, output },
        size: outputSize(main, videos, OUTPUT_SIZES[job.resolution].width),
        encoding: pictureEncoding(job.bitrate, rate),
        onProgress: (done) => run.progress('render', 0.98 * done),
      }),
    );
  } catch (error) {
    const failure = renderFailure(error, 'render', paths);
    // The page offers to make the episode again by this stage.
    throw failure instanceof PassError
      ? new PassError('render', failure.message, { cause: failure.cause })
      : failure;
  }
  run.emit.stage('done', 1, 'the episode is ready');
  return { outputs: [output] };
};
