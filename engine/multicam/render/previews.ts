import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { stitchedProxyName } from '../../../shared/multicam/workFiles.ts';
import { pictureEncoding } from '../../compose/encoding.ts';
import { outputRate } from '../../compose/plan/frameRate.ts';
import { placedFiles } from '../placement.ts';
import { analysisScratch, inScratchFolder } from '../scratchFolder.ts';
import type { ShootPlan } from '../shootPlan.ts';
import type { ShootRun } from '../shootRun.ts';
import { encodeShots } from './encodeShots.ts';
import { outputSize } from './outputSize.ts';

/** The mixer plays all cameras at once. */
const PREVIEW_SHORT_SIDE = 540;
/** Room for nudges after the master's end. */
const SPARE_SEC = 30;

export const hasPreview = ({ proxyPath }: ShootPlan['cameras'][number]): boolean =>
  !!proxyPath && existsSync(proxyPath);

/** One playable video of a camera on its own clock: all its files at their places, black and silent between them. */
export async function makePreview(
  run: ShootRun,
  plan: ShootPlan,
  camera: number,
  onProgress: (done: number) => void,
) {
  const files = placedFiles(plan).filter((file) => file.camera === camera);
  const videos = (await run.probeAll(files.map(({ path }) => path))).map(({ media }) => media.video);
  const start = -plan.cameras[camera]!.offsetSec;
  const end = Math.min(
    Math.max(...files.map((file) => file.end)),
    Math.max(start, plan.masterSpan.end) + SPARE_SEC,
  );
  const rate = outputRate(videos, '30');
  const output = resolve(run.workFolder, stitchedProxyName(camera));
  await inScratchFolder(analysisScratch(run.workFolder), (folder) =>
    encodeShots(run, plan, {
      ...{ rate, folder, output, onProgress },
      shots: [{ start, end, at: 0, cameras: [camera] }],
      soundCameras: [camera],
      size: outputSize(videos[0]!, videos, PREVIEW_SHORT_SIDE),
      // Frequent key frames, since the mixer seeks to keep the cameras in step.
      encoding: [...pictureEncoding('small', rate), '-preset', 'superfast', '-g', '15'],
    }),
  );
  return output;
}
