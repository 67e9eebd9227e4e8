import { lumvex } from '../../../bridge/client.ts';
import { basename } from '../../lib/format/basename.ts';
import { lengthOf } from '../../lib/media/lengthOf.ts';
import { modeHasWork } from '../../lib/projects/projectAdapter.ts';
import { useEditor } from '../editor/useEditor.ts';
import { useBulk } from '../folder/useBulk.ts';
import { releaseNow } from '../projects/bindings.ts';
import { bindingOf } from '../projects/useProject.ts';
import { watchWork } from '../projects/watchWork.ts';
import { dismissToast, showToast } from '../shell/toast.ts';

/**
 * To be called before a video joins a list. An emptied one keeps its project for an undo, but what is added then is other
 * work, which must not take the place of the project's.
 */
export function leaveEmptiedProject(mode: 'edit' | 'bulk'): void {
  if (bindingOf(mode) && !modeHasWork(mode)) releaseNow(mode, 'what you added');
}

/** Each probe is a process: a few at once are fast, hundreds would stall the machine. */
export const PROBES_AT_ONCE = 4;

/**
 * Adds videos to the Edit queue in their order, each as soon as its length is known, also those that can't be read.
 * Answers the lengths.
 */
export async function addToQueue(paths: readonly string[]): Promise<number[]> {
  const probes: Promise<number>[] = [];
  const lengths: number[] = [];
  leaveEmptiedProject('edit');
  const isWanted = watchWork('edit');
  for (const [i, path] of paths.entries()) {
    for (const next of paths.slice(probes.length, i + PROBES_AT_ONCE))
      probes.push(lengthOf(next, { interactive: true }));
    const durationSec = await probes[i]!;
    if (!isWanted()) break;
    useEditor.getState().addClip({ path, name: basename(path), durationSec });
    lengths.push(durationSec);
  }
  return lengths;
}

/** Fewer videos than this are listed too quickly for a progress message to be read. */
const PATIENCE_MS = 400;

/** Adds videos to the Folder batch, in their order. */
export async function ingestBulk(paths: readonly string[]): Promise<void> {
  // Nothing is listed until every length is known, so without this message the user would drop the folder again.
  let notice: number | null = null;
  const isWanted = watchWork('bulk');
  const patience = setTimeout(() => {
    notice = showToast(`Reading ${paths.length} ${paths.length === 1 ? 'video' : 'videos'}…`, { ms: 0 });
  }, PATIENCE_MS);
  try {
    const outputDir = await lumvex().outputDir();
    const items = await Promise.all(
      paths.map(async (path) => ({ path, name: basename(path), durationSec: await lengthOf(path) })),
    );
    if (items.length === 0 || !isWanted()) return;
    leaveEmptiedProject('bulk');
    useBulk.getState().addClips(items, outputDir);
  } finally {
    clearTimeout(patience);
    if (notice !== null) dismissToast(notice);
  }
}
