import { isRec } from '../../shared/general/typeGuards.ts';
import { isOneFileRig, isPermutation } from '../../shared/multicam/rig.ts';
import type { MulticamJob, Rig } from '../../shared/records/multicam.ts';
import { rigOfJob } from './rigArguments.ts';

/** The job with its cameras in another order, and every camera index moved along; the same job when none moves. */
export function remapJob(job: MulticamJob, order: readonly string[]): MulticamJob {
  const { inputs, cameras, wideIndex, shots, proxyless, speakerPicks } = job;
  if (!isPermutation(inputs, order) || order.every((lead, index) => lead === inputs[index])) return job;
  const moved = (index: number): number =>
    inputs[index] === undefined ? index : order.indexOf(inputs[index]);
  const withMovedCamera = <T extends { camera: number | null }>(entry: T): T =>
    isRec(entry) && entry.camera !== null ? { ...entry, camera: moved(entry.camera) } : entry;
  return {
    ...job,
    inputs: [...order],
    ...(cameras && { cameras: order.map((lead) => cameras[inputs.indexOf(lead)]!) }),
    ...(typeof wideIndex === 'number' && { wideIndex: moved(wideIndex) }),
    ...(Array.isArray(shots) && { shots: shots.map(withMovedCamera) }),
    ...(Array.isArray(proxyless) && { proxyless: proxyless.map(moved) }),
    ...(Array.isArray(speakerPicks) && { speakerPicks: speakerPicks.map(withMovedCamera) }),
  };
}

/** How a job tells the engine of cameras that have several files. */
export const engineCameras = (rig: Rig): Pick<MulticamJob, 'inputs' | 'cameras'> => ({
  inputs: rig.flat(),
  cameras: rig.map((files) => ({ files: [...files] })),
});

/** The job as the engine takes it. */
export function forEngine(job: MulticamJob): MulticamJob {
  const rig = rigOfJob(job);
  const { cameras, quotedSec, ...ofOneFileRig } = job;
  return isOneFileRig(rig) ? ofOneFileRig : { ...job, ...engineCameras(rig) };
}
