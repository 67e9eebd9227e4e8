import { chmodSync, mkdirSync, renameSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { bounded } from '../../../shared/general/bounded.ts';
import { partPathFor } from '../../../shared/job/outputPaths.ts';
import { MASTER_PARTS } from '../../../shared/multicam/workFiles.ts';
import type { MulticamJob } from '../../../shared/records/multicam.ts';
import { type FileStamp, JOB_FILE, stampWritten, writeJobFile } from '../../engine/jobFiles.ts';
import { getLogger } from '../../logging/logger.ts';
import { trashPathFor } from '../../media/sweeps/trash.ts';
import { parsePlanText } from '../plan/planMemo.ts';
import { planPathOf } from '../rigFolders.ts';

const PLAN_READ_TIMEOUT_MS = 10_000;

/** Makes the folder and its job file. The credential stays out: the folder may lie on a drive that is passed around. */
export function writeMulticamJobFiles(
  job: Pick<MulticamJob, 'api'>,
  folder: string,
): { jobPath: string; written: FileStamp[] } {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  try {
    chmodSync(folder, 0o700);
  } catch {
    // A volume without modes.
  }
  const jobPath = join(folder, JOB_FILE);
  writeJobFile(jobPath, JSON.stringify({ ...job, api: { ...job.api, sessionToken: '' } }));
  return { jobPath, written: stampWritten(jobPath) };
}

/** The shots that a render of this job will show. */
export async function shotsOf({ shots }: MulticamJob, folder: string): Promise<unknown[]> {
  if (Array.isArray(shots) && shots.length > 0) return shots;
  const text = readFile(planPathOf(folder), 'utf8').catch(() => '');
  const read = await bounded(text, PLAN_READ_TIMEOUT_MS, null);
  if (read === null) getLogger('engine').warn('plan read timed out');
  const plan = parsePlanText(read ?? '');
  return Array.isArray(plan?.shots) ? plan.shots : [];
}

export const partialOf = (outputPath: string): string =>
  partPathFor(outputPath, process.platform === 'win32');

/** Moved aside at once and deleted at leisure: the next render may need the same names in a moment. */
export function removeRenderScratch(outputPath: string | undefined, folder: string, runId: string): void {
  for (const path of [...(outputPath ? [partialOf(outputPath)] : []), join(folder, MASTER_PARTS)]) {
    const trash = trashPathFor(path, runId);
    try {
      renameSync(path, trash);
      rm(trash, { recursive: true, force: true }).catch(() => {});
    } catch {
      // The render didn't get so far.
    }
  }
}
