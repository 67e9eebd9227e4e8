import { readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { RenderJob } from '../../shared/records/renderJob.ts';
import { isProcessAlive } from '../start/isProcessAlive.ts';
import { removeHalfCopy } from './claimedCopy.ts';
import type { HoldServices } from './holdRun.ts';
import { JOB_FILE, removeWorkdir } from './jobFiles.ts';
import { removeRenderParts } from './outputPaths.ts';
import { CLIPS_FOLDER_PREFIX, engineFolders, OWNER_FILE } from './workFolders.ts';

function isOfDeadHost(folder: string): boolean {
  try {
    // Anybody may put a folder there, and its job file would name what we delete.
    if (process.getuid && statSync(folder).uid !== process.getuid()) return false;
    return !isProcessAlive(Number(readFileSync(join(folder, OWNER_FILE), 'utf8')));
  } catch {
    return false;
  }
}

/**
 * Ends the runs of hosts that were killed or lost their power: their job files hold a session credential, their
 * folders gigabytes, and their reservations somebody's tokens.
 */
export async function clearDeadRuns(handBack: HoldServices['handBack'], root = tmpdir()): Promise<void> {
  for (const folder of (await engineFolders(root)).filter(isOfDeadHost)) {
    const isRender = !basename(folder).startsWith(CLIPS_FOLDER_PREFIX);
    const jobPath = join(folder, JOB_FILE);
    try {
      const text = readFileSync(jobPath, 'utf8');
      rmSync(jobPath);
      const job: RenderJob = JSON.parse(text);
      if (job.api) handBack(job.api, 'lost');
      if (isRender) removeRenderParts(job);
    } catch {
      // No job file, or half of one: no run was under way.
    }
    void removeHalfCopy(folder);
    // The folder of an analysis outlives its run.
    if (isRender) removeWorkdir(folder);
  }
}
