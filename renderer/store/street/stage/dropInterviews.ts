/*
 * Measures the length of each dropped file and hands those with a length above zero to the store.
 */
import { basename } from '../../../lib/format/basename.ts';
import { lengthOf } from '../../../lib/media/lengthOf.ts';
import { PROBES_AT_ONCE } from '../../queue/addVideos.ts';
import { useStreet } from '../useStreet.ts';

export const NONE_READABLE = 'Couldn’t read those files.';

/** Adds the files that can be read; false when none can. */
export async function dropInterviews(paths: readonly string[]): Promise<boolean> {
  // Applies to the whole drop: one path more than PROBES_AT_ONCE, and no file is probed with this
  // option.
  const options = paths.length <= PROBES_AT_ONCE ? ({ interactive: true } as const) : undefined;
  const probed = await Promise.all(
    paths.map(async (path) => ({ path, name: basename(path), durationSec: await lengthOf(path, options) })),
  );
  const readable = probed.filter(({ durationSec }) => durationSec > 0);
  // Not awaited, so true means that files were readable, not that they are in the store yet.
  if (readable.length > 0) void useStreet.getState().dropSources(readable);
  return readable.length > 0;
}
