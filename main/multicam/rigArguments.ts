// The cameras as the page names them, checked before any folder is looked up for them.
import { isRec, isStr, isStrArr } from '../../shared/general/typeGuards.ts';
import { MULTICAM_MIN_CAMERAS } from '../../shared/multicam/limits.ts';
import { rigFiles } from '../../shared/multicam/rig.ts';
import type { Rig } from '../../shared/records/multicam.ts';
import { isSafeLocalInput } from '../paths/guards.ts';

const NOT_LOCAL = 'multicam inputs must be local video files';

function cameraList(value: unknown): unknown[] {
  if (Array.isArray(value) && value.length >= MULTICAM_MIN_CAMERAS) return value;
  throw new Error(`multicam requires at least ${MULTICAM_MIN_CAMERAS} inputs`);
}

function fileList(value: unknown): string[] {
  if (isStrArr(value) && value.length > 0) return value;
  throw new Error(NOT_LOCAL);
}

function checkRig(rig: Rig): Rig {
  // `rigFiles` runs over all cameras, so a file shared by two cameras is caught as well as one
  // repeated within a camera.
  const twice = rigFiles(rig).find((path, index, files) => files.indexOf(path) !== index);
  if (twice !== undefined) throw new Error(`a file is listed twice: ${twice}`);
  return rig;
}

/**
 * Takes two shapes: ['a', 'b'] becomes [['a'], ['b']], one file for each camera, while a list of
 * lists keeps its groups. Too few cameras throw in either shape.
 */
export const rigFromArg = (cameras: unknown): Rig =>
  checkRig(
    isStrArr(cameras)
      ? cameraList(cameras).map((path) => fileList([path]))
      : cameraList(cameras).map(fileList),
  );

/**
 * Without `cameras`, each input is a camera of one file. With it, `inputs` names the file that
 * leads each camera, position by position.
 */
export function rigOfJob(job: unknown): Rig {
  const { inputs, cameras } = isRec(job) ? job : {};
  if (cameras === undefined) return rigFromArg(fileList(cameraList(inputs)));
  const records = cameraList(cameras);
  if (!isStrArr(inputs) || inputs.length !== records.length)
    throw new Error('multicam inputs must name one file of each camera');
  return checkRig(
    records.map((record, index) => {
      const files = fileList(isRec(record) && record.files);
      const at = files.indexOf(inputs[index]!);
      if (at < 0) throw new Error(`multicam input ${index + 1} is not one of its camera's files`);
      // The named file moves to the front, since a camera's first file is its lead, and the others
      // keep their order: files [a, b, c] with input b give [b, a, c].
      return [files[at]!, ...files.toSpliced(at, 1)];
    }),
  );
}

export function assertMulticamInputs(inputs: unknown): string[] {
  const paths = cameraList(inputs);
  if (paths.every(isStr) && paths.every(isSafeLocalInput)) return paths;
  throw new Error(NOT_LOCAL);
}

/**
 * Looks at every file, not just the leads. The minimum count can't fail here, as each camera of a
 * checked rig has at least one file.
 */
function onThisMachine(rig: Rig): Rig {
  assertMulticamInputs(rigFiles(rig));
  return rig;
}

export const assertMulticamRig = (cameras: unknown): Rig => onThisMachine(rigFromArg(cameras));

export const assertJobRig = (job: unknown): Rig => onThisMachine(rigOfJob(job));

/** For the questions that have a neutral answer for a bad camera list. */
export function rigOrNull(cameras: unknown): Rig | null {
  // Any failed check ends as null, so the reason is lost to the caller.
  try {
    return assertMulticamRig(cameras);
  } catch {
    return null;
  }
}
