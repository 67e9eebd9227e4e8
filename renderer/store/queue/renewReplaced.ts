import { basename } from '../../lib/format/basename.ts';
import { lengthOf } from '../../lib/media/lengthOf.ts';
import { probeDims } from '../../lib/media/probeDims.ts';
import { timelineMedia } from '../../lib/timeline/media/timelineMedia.ts';
import { isReplaced } from '../previews/heardFiles.ts';
import type { ClipListOperations } from './clipList.ts';

export type Renewable = Pick<ClipListOperations<never>, 'renewClip'>;

/**
 * To be asked before an export: a video that was saved anew since it was heard would get the words and the title of the
 * old one. Has it opened anew, and answers what to tell the user; null when it is still the same.
 */
export async function renewReplaced(
  clip: { id: string; path: string },
  { renewClip }: Renewable,
): Promise<string | null> {
  if (!(await isReplaced(clip))) return null;
  const [sourceSec, sourceDims] = await Promise.all([
    lengthOf(clip.path, { interactive: true }),
    probeDims(clip.path),
  ]);
  renewClip(clip.id, sourceSec, sourceDims);
  timelineMedia.renew(clip.path);
  return `“${basename(clip.path)}” was replaced by another video since it was opened. Look it over, then export it again.`;
}
