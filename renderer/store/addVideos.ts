import { lumvex } from '../../bridge/client.ts';
import { basename } from '../lib/format/basename.ts';
import { useBulk } from './useBulk.ts';
import { useEditor } from './useEditor.ts';

/** 0 for a video that can't be read; it is listed all the same. */
const lengthOf = (path: string, options?: { interactive: true }): Promise<number> =>
  lumvex()
    .probeDuration(path, options)
    .catch(() => 0);

/** Adds a video to the Edit queue as soon as its length is known; answers the length. */
export async function addToQueue(path: string): Promise<number> {
  const durationSec = await lengthOf(path, { interactive: true });
  useEditor.getState().addClip({ path, name: basename(path), durationSec });
  return durationSec;
}

/** Adds videos to the Folder batch, in their order. */
export async function ingestBulk(paths: readonly string[]): Promise<void> {
  const outputDir = await lumvex().outputDir();
  const items = await Promise.all(
    paths.map(async (path) => ({ path, name: basename(path), durationSec: await lengthOf(path) })),
  );
  if (items.length > 0) useBulk.getState().addClips(items, outputDir);
}
