import { constants, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { copyFile, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeWorkdir } from './jobFiles.ts';
import { claimWorkFolder, WORK_FOLDER_PREFIX } from './workFolders.ts';

const COPY_FILE = 'copy.json';
const BORN_WITHIN_MS = 2_000;

/** Copies to a path where nothing stands. A host that ends meanwhile leaves half a video, which the next start removes. */
export async function copyClaimed(from: string, to: string): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), WORK_FOLDER_PREFIX));
  try {
    claimWorkFolder(folder);
    writeFileSync(join(folder, COPY_FILE), JSON.stringify({ to, begunAt: Date.now() }));
    await copyFile(from, to, constants.COPYFILE_FICLONE);
  } finally {
    removeWorkdir(folder);
  }
}

/** Takes away what a dead host had copied. A file that somebody has put there since was born at another time, and stays. */
export async function removeHalfCopy(folder: string): Promise<void> {
  try {
    // Read before the first wait: the folder goes next.
    const { to, begunAt } = JSON.parse(readFileSync(join(folder, COPY_FILE), 'utf8'));
    const { birthtimeMs } = await stat(to);
    if (Math.abs(birthtimeMs - begunAt) < BORN_WITHIN_MS) await rm(to);
  } catch {
    // No copy was under way, or it is gone.
  }
}
