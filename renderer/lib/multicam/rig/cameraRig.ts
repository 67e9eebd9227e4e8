import { isRec, isStr } from '../../../../shared/general/typeGuards.ts';
import { MULTICAM_MIN_CAMERAS } from '../../../../shared/multicam/limits.ts';
import { type ExtraFiles, extraOf, NO_EXTRA, rigOf } from '../../../../shared/multicam/rig.ts';

/** The cameras as the page holds them: each one's lead file in rig order, and the further files of some. */
export interface CameraRig {
  cameras: readonly string[];
  extraFiles: ExtraFiles;
}

/** The rig after an edit; with `error` it is the unchanged one. */
export interface RigFileEdit extends CameraRig {
  error?: string;
}

const CAMERA_GONE = 'That camera is no longer in the list.';

export const sameRig = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((path, index) => path === b[index]);

export const sameExtra = (a: ExtraFiles, b: ExtraFiles): boolean =>
  Object.keys(a).length === Object.keys(b).length &&
  Object.keys(a).every((lead) => sameRig(extraOf(a, lead), extraOf(b, lead)));

/** Keeps the further files of these leads, each path once in the whole rig; `NO_EXTRA` when none is left. */
export function cleanExtra(leads: readonly string[], raw: unknown): ExtraFiles {
  if (!isRec(raw)) return NO_EXTRA;
  const seen = new Set(leads);
  const isNew = (path: unknown): path is string =>
    isStr(path) && path !== '' && !seen.has(path) && !!seen.add(path);
  const entries = leads.flatMap((lead) => {
    const listed = Object.hasOwn(raw, lead) ? raw[lead] : null;
    const files = Array.isArray(listed) ? listed.filter(isNew) : [];
    return files.length > 0 ? [[lead, files] as const] : [];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : NO_EXTRA;
}

/** The page's form of a rig that is given as one file list for each camera, lead first. */
export function rigFromLists(lists: readonly (readonly string[])[]): CameraRig {
  const cameras = lists.map((files) => files[0]!);
  const further = Object.fromEntries(lists.map(([lead, ...rest]) => [lead, rest]));
  return { cameras, extraFiles: cleanExtra(cameras, further) };
}

const listsOf = ({ cameras, extraFiles }: CameraRig) => rigOf(cameras, extraFiles);

const notAmong = (dropped: readonly string[], taken: readonly string[]): string[] =>
  [...new Set(dropped)].filter((path) => !taken.includes(path));

/** `taken`: paths that may not become a camera either, such as the further files of the rig. */
export function appendCameras(
  leads: readonly string[],
  dropped: readonly string[],
  taken: readonly string[] = [],
): { paths: readonly string[]; added: number; error?: string } {
  if (dropped.length === 0) return { paths: leads, added: 0, error: 'Drop a video file to add a camera.' };
  const fresh = notAmong(dropped, [...leads, ...taken]);
  if (fresh.length === 0) return { paths: leads, added: 0, error: 'Those cameras are already loaded.' };
  return { paths: [...leads, ...fresh], added: fresh.length };
}

export function removeCamera(
  leads: readonly string[],
  index: number,
): { paths: readonly string[]; removed: string | null; error?: string } {
  const removed = leads[index];
  if (removed === undefined) return { paths: leads, removed: null, error: CAMERA_GONE };
  if (leads.length <= MULTICAM_MIN_CAMERAS) {
    const error = `Multi-cam needs at least ${MULTICAM_MIN_CAMERAS} cameras — add another before removing this one.`;
    return { paths: leads, removed: null, error };
  }
  return { paths: leads.toSpliced(index, 1), removed };
}

/** The same camera's index once the camera at `removed` is gone; null when it was that one. */
export const indexAfterRemoval = (index: number | null, removed: number): number | null =>
  index === null || index === removed ? null : index > removed ? index - 1 : index;

export const withoutCamera = (extraFiles: ExtraFiles, lead: string): ExtraFiles =>
  Object.hasOwn(extraFiles, lead)
    ? cleanExtra(
        Object.keys(extraFiles).filter((other) => other !== lead),
        extraFiles,
      )
    : extraFiles;

const refused = ({ cameras, extraFiles }: CameraRig, error: string): RigFileEdit => ({
  cameras,
  extraFiles,
  error,
});

export function addFilesToCamera(rig: CameraRig, index: number, dropped: readonly string[]): RigFileEdit {
  const lists = listsOf(rig);
  const files = lists[index];
  if (!files) return refused(rig, CAMERA_GONE);
  if (dropped.length === 0) return refused(rig, 'Drop a video file to add it to this camera.');
  const fresh = notAmong(dropped, lists.flat());
  if (fresh.length === 0) return refused(rig, 'Those files are already in this rig.');
  return rigFromLists(lists.with(index, [...files, ...fresh]));
}

/** `removesCamera`: it is the camera's only file, and nothing was changed. Without its lead, the next file leads. */
export function removeFileFromCamera(
  rig: CameraRig,
  index: number,
  path: string,
): RigFileEdit & { removesCamera: boolean } {
  const lists = listsOf(rig);
  const files = lists[index];
  if (!files) return { ...refused(rig, CAMERA_GONE), removesCamera: false };
  if (!files.includes(path))
    return { ...refused(rig, 'That file is not on this camera.'), removesCamera: false };
  if (files.length === 1) return { cameras: rig.cameras, extraFiles: rig.extraFiles, removesCamera: true };
  const left = files.filter((file) => file !== path);
  return { ...rigFromLists(lists.with(index, left)), removesCamera: false };
}
