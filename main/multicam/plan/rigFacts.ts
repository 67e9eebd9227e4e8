/*
 * Reads the name, size and modification time of files and holds them against a plan's cameras. A
 * file that can't be read is left out of the map, whatever the cause.
 */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { cameraFiles } from '../../../shared/multicam/cameras.ts';
import { type PlanCamera, planFootageChanged, type RigFacts } from '../../../shared/multicam/footage.ts';

export async function rigFacts(files: readonly string[]): Promise<RigFacts> {
  // Each failure is caught by itself, or one lost file would reject the facts of all.
  const stats = await Promise.all(files.map((path) => stat(path).catch(() => null)));
  return new Map(
    files.flatMap((path, index) => {
      const found = stats[index];
      return found
        ? [[path, { name: basename(path), size: found.size, mtimeMs: found.mtimeMs }] as const]
        : [];
    }),
  );
}

/** Whether a file that these cameras were analysed from has changed or is gone. */
export const footageChanged = async (cameras: readonly PlanCamera[]): Promise<boolean> =>
  planFootageChanged(cameras, await rigFacts(cameras.flatMap(cameraFiles)), 'changed');
