/*
 * Decides whether a job that arrives as an unknown value may run, and answers null or the sentence
 * that refuses it. Both job checks look at the shape first, then at the input files, then at the
 * api block; a render job goes on to its pictures, its music and its destination. The first failed
 * test decides, so the order of the tests fixes which sentence the user reads. The paths to be
 * written are worked out last and compared in checkWritten with the allowed roots and with the
 * paths that are read.
 */
import { isRec } from '../../shared/general/typeGuards.ts';
import { hasAudioExt, hasImageExt, hasMediaExt } from '../../shared/media/extensions.ts';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { renderDestination, renderPart } from '../engine/outputPaths.ts';
import { isExistingFile, isSafeLocalInput, isSameFile, leadsWithinAny } from '../paths/guards.ts';

export interface JobPolicy {
  /** Asked anew on each check. */
  outputRoots(): string[];
  isAllowedApiUrl(url: unknown): boolean;
}

/** Why a job may not run, as a short sentence; null when it may. */
type Refusal = string | null;

const field = (value: unknown, key: string): unknown => (isRec(value) ? value[key] : undefined);
/**
 * An empty string counts as absent, so a watermark with an empty `png` is skipped, while 0 or an
 * object counts as given and must then pass the path test.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null && value !== '';

/**
 * handBackRefused relies on this as well: it hands a refused job's api block on only when the
 * answer here is null.
 */
export function checkApi(api: unknown, policy: JobPolicy): Refusal {
  if (!isRec(api)) return 'job is missing its api block';
  if (!policy.isAllowedApiUrl(api.baseUrl)) return 'job names a backend this build is not allowed to talk to';
  return typeof api.sessionToken === 'string' ? null : 'job is missing its api block';
}

export function checkClipsJob(job: unknown, policy: JobPolicy): Refusal {
  if (!isRec(job)) return 'malformed analysis job';
  if (!isSafeLocalInput(job.input)) return 'that video file is no longer readable';
  return checkApi(job.api, policy);
}

const isReadableImage = (path: unknown) => isSafeLocalInput(path) && hasImageExt(path);
/**
 * A folder can carry an audio ending too, hence the test for an existing file.
 */
const isReadableTrack = (path: unknown) =>
  isSafeLocalInput(path) && isExistingFile(path) && hasAudioExt(path);

export function checkRenderJob(job: unknown, policy: JobPolicy): Refusal {
  if (!isRec(job)) return 'malformed render job';
  if (!isSafeLocalInput(job.input)) return 'that video file is no longer readable';
  // Anything but an array counts as no further inputs, but one bad entry in an array refuses the
  // whole job.
  const inputs = Array.isArray(job.inputs) ? job.inputs : [];
  if (!inputs.every(isSafeLocalInput)) return 'one of those video files is no longer readable';
  const apiRefusal = checkApi(job.api, policy);
  if (apiRefusal) return apiRefusal;

  const images = [field(job.imageReveal, 'png'), field(job.watermark, 'png')].filter(isGiven);
  if (!images.every(isReadableImage)) return 'that image is no longer readable';
  const track = field(job.music, 'track');
  if (isGiven(track) && !isReadableTrack(track)) return 'that music track is no longer readable';

  const { outputDir, outputPath } = job;
  if (typeof outputDir !== 'string') return 'malformed render job';
  if (isGiven(outputPath) && typeof outputPath !== 'string') return 'malformed render job';
  const roots = policy.outputRoots();
  // An empty folder passes here, because the paths derived from the job still have to lie within
  // the roots in checkWritten.
  if (outputDir && !leadsWithinAny(roots, outputDir))
    return "that destination folder is outside the app's output locations";
  const read = [job.input, ...inputs, track, ...images].filter((path) => typeof path === 'string');
  // "talk.mp4" is first written as "talk.part.mp4", which may be somebody's recording as well.
  const written = [renderDestination, renderPart].map((pathOf) => pathOf(job as unknown as RenderJob));
  return checkWritten(written, read, roots);
}

/** Whether a run that reads some files may write these. */
export function checkWritten(
  written: readonly string[],
  read: readonly string[],
  roots: readonly string[],
): Refusal {
  // Also a job that names no destination: its video would go to the top of the disk.
  if (!written.every((path) => leadsWithinAny(roots, path)))
    return "that destination is outside the app's output locations";
  // Compares files, not strings: with take.mp4 as input and its hard link out/link.mp4 as output
  // the names differ, yet the job is refused.
  if (read.some((path) => written.some((output) => isSameFile(output, path))))
    return 'That would replace the video being exported. Choose another name for the exported file.';
  return written.some((path) => isExistingFile(path) && !hasMediaExt(path))
    ? "That would replace a file that isn't a video. Choose another name for the exported file."
    : null;
}
