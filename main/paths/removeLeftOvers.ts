import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { isProcessAlive } from '../start/isProcessAlive.ts';

const TEMPORARY_NAME = /^(.+)\.(\d+)\.[0-9a-f]{8}\.tmp$/;

/** Removes the half-written versions that killed hosts left in a folder: of one file, or of all. */
export async function removeLeftOvers(folder: string, ofStem?: string): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    const [, stem, pid] = TEMPORARY_NAME.exec(name) ?? [];
    if (!pid || (ofStem ?? stem) !== stem || isProcessAlive(Number(pid))) continue;
    await rm(join(folder, name)).catch(() => {});
  }
}
