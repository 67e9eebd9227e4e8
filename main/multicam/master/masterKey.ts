import { isRec } from '../../../shared/general/typeGuards.ts';
import { DEFAULT_BITRATE, DEFAULT_FPS, DEFAULT_RESOLUTION } from '../../../shared/job/jobDefaults.ts';
import { isOneFileRig } from '../../../shared/multicam/rig.ts';
import type { MulticamJob } from '../../../shared/records/multicam.ts';
import { sha256 } from '../../paths/sha256.ts';
import { rigOfJob } from '../rigArguments.ts';

/** JSON with sorted keys, so that equal records give equal texts. */
function canonical(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonical).join(',')}]`;
  if (!isRec(value)) return JSON.stringify(value) ?? 'null';
  const keys = Object.keys(value).filter((key) => value[key] !== undefined);
  return `{${keys.sort().map((key) => `${JSON.stringify(key)}:${canonical(value[key])}`)}}`;
}

const records = (value: unknown) => (Array.isArray(value) ? value.filter(isRec) : []);

/**
 * Names everything that decides what a master looks and sounds like. The job stands in the plan's camera order; the cut
 * style counts only through its shots, and which of a camera's files leads doesn't count.
 */
export function masterKey(job: MulticamJob, plan: Record<string, unknown>, version: string): string {
  const rig = rigOfJob(job).map((files) => files.toSorted());
  const slowZoom = job.slowZoom === true;
  return sha256(
    canonical({
      version,
      inputs: rig.map(([first]) => first),
      rig: isOneFileRig(rig) ? undefined : rig,
      shots: records(job.shots).map(({ start, end, camera }) => [start, end, camera]),
      slowZoom,
      resolution: job.resolution ?? DEFAULT_RESOLUTION,
      bitrate: job.bitrate ?? DEFAULT_BITRATE,
      fps: job.fps ?? DEFAULT_FPS,
      cameras: records(plan.cameras).map(({ id, path, offsetSec, signature, segments }) => ({
        ...{ id, path, offsetSec, signature },
        segments: segments && records(segments).map((file) => [file.path, file.offsetSec, file.signature]),
      })),
      masterAudioCamera: plan.masterAudioCamera ?? null,
      subjects: slowZoom ? sha256(JSON.stringify(plan.subjects ?? {})) : null,
    }),
  );
}
