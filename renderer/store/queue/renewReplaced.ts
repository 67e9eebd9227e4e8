import { basename } from '../../lib/format/basename.ts';
import { fileVersionOf } from '../../lib/media/fileVersionOf.ts';
import { lengthOf } from '../../lib/media/lengthOf.ts';
import { probeDims } from '../../lib/media/probeDims.ts';
import { isReplaced } from '../previews/heardFiles.ts';
import type { ClipListOperations } from './clipList.ts';

export type Renewable = Pick<ClipListOperations<never>, 'renewClip'>;

/** A video that was still being copied when it was added: it would stay unreadable until it is removed and added again. */
export async function renewUnread(
  clip: { id: string; path: string; durationSec: number },
  list: Renewable,
): Promise<void> {
  if (clip.durationSec > 0) return;
  const sourceSec = await lengthOf(clip.path, { interactive: true });
  if (sourceSec <= 0) return;
  // Tells whoever kept something about the half of it.
  await fileVersionOf(clip.path);
  list.renewClip(clip.id, sourceSec, await probeDims(clip.path));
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
  const sourceSec = await lengthOf(clip.path, { interactive: true });
  list.renewClip(clip.id, sourceSec, await probeDims(clip.path));
  return `“${basename(clip.path)}” was replaced by another video since it was opened. ${advice}`;
}
