import { fileVersionOf } from '../../lib/media/fileVersionOf.ts';

/** By clip id: the version of the video that the clip's length, words and framing were taken from. */
const versions = new Map<string, Promise<string | null>>();

export function noteHeardFile(clipId: string, path: string): void {
  // The first stays: of a video that was still being recorded when it was added, only the beginning would be exported.
  if (!versions.has(clipId)) versions.set(clipId, fileVersionOf(path));
}

export function forgetHeardFiles(clipIds: readonly string[]): void {
  for (const id of clipIds) versions.delete(id);
}

/** Whether another video has taken the place of the one that was heard. One that is missing counts as the same. */
export async function isReplaced(clip: { id: string; path: string }): Promise<boolean> {
  const heard = await versions.get(clip.id);
  const now = heard ? await fileVersionOf(clip.path) : null;
  return now !== null && now !== heard;
}
