/*
 * Works out a new camera list from dropped files or a removal, leaving the list it was given
 * unchanged. A refused edit returns that same list with an `error`, so the caller can store
 * `paths` either way.
 */
import { MULTICAM_MIN_CAMERAS } from '../../../shared/multicam/limits.ts';

/** Each path one camera, in order. A refusal says why nothing changed. */
export interface RigEdit {
  paths: readonly string[];
  error?: string;
}

export function appendCameras(cameras: readonly string[], dropped: readonly string[]): RigEdit {
  if (dropped.length === 0) return { paths: cameras, error: 'Drop a video file to add a camera.' };
  // The set drops repeats within the drop and the filter drops cameras already loaded: with `a`
  // loaded, dropping `b`, `a`, `b` adds one `b` at the end.
  const added = [...new Set(dropped)].filter((path) => !cameras.includes(path));
  if (added.length === 0) return { paths: cameras, error: 'Those cameras are already loaded.' };
  return { paths: [...cameras, ...added] };
}

export function removeCamera(cameras: readonly string[], index: number): RigEdit {
  // This also stops a negative index, which `toSpliced` would count from the end of the list.
  if (cameras[index] === undefined) return { paths: cameras, error: 'That camera is no longer in the list.' };
  if (cameras.length <= MULTICAM_MIN_CAMERAS)
    return {
      paths: cameras,
      error: `Multi-cam needs at least ${MULTICAM_MIN_CAMERAS} cameras — add another before removing this one.`,
    };
  return { paths: cameras.toSpliced(index, 1) };
}

export type DropRoute =
  | { mode: 'single'; paths: readonly string[]; error?: string }
  | { mode: 'multicam'; paths: readonly string[] };

/** Several files of one session are its cameras. */
export function routeDrop(paths: readonly string[]): DropRoute {
  if (paths.length >= MULTICAM_MIN_CAMERAS) return { mode: 'multicam', paths };
  // Spreading `false` adds nothing, so `error` is present just for an empty drop.
  return { mode: 'single', paths, ...(paths.length === 0 && { error: 'Drop a video file to start.' }) };
}
