import { basename } from '../../lib/format/basename.ts';
import { lengthOf } from '../../lib/media/lengthOf.ts';
import { probeDims } from '../../lib/media/probeDims.ts';
import { timelineMedia } from '../../lib/timeline/media/timelineMedia.ts';
import { isReplaced } from '../previews/heardFiles.ts';
import type { ClipListOperations } from './clipList.ts';

export type Renewable = Pick<ClipListOperations<never>, 'renewClip'>;

async function renew(
  { id, path }: { id: string; path: string },
  sourceSec: number,
  { renewClip }: Renewable,
) {
  renewClip(id, sourceSec, await probeDims(path));
  timelineMedia.renew(path);
}

/** A video that was still being copied when it was added: it would stay unreadable until it is removed and added again. */
export async function renewUnread(
  clip: { id: string; path: string; durationSec: number },
  list: Renewable,
): Promise<void> {
  if (clip.durationSec > 0) return;
  const sourceSec = await lengthOf(clip.path, { interactive: true });
  if (sourceSec > 0) await renew(clip, sourceSec, list);
}

/**
 * To be asked before an export: a video that was saved anew since it was heard would get the words and the title of the
 * old one. Has it opened anew, and answers what to tell the user; null when it is still the same.
 */
export async function renewReplaced(
  clip: { id: string; path: string },
  list: Renewable,
  advice = 'Look it over, then export it again.',
): Promise<string | null> {
  if (!(await isReplaced(clip))) return null;
  await renew(clip, await lengthOf(clip.path, { interactive: true }), list);
  return `“${basename(clip.path)}” was replaced by another video since it was opened. ${advice}`;
}
