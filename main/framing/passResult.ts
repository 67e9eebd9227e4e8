import { mkdtempSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve, sep } from 'node:path';
import { errorText } from '../../shared/general/errorText.ts';
import type { EngineEvent } from '../../shared/records/engineEvent.ts';
import type { ApiBlock } from '../../shared/records/renderJob.ts';
import { JOB_FILE, removeWorkdir, writeJobFile } from '../engine/jobFiles.ts';
import type { RunPass } from '../engine/runPass.ts';
import { claimWorkFolder, WORK_FOLDER_PREFIX } from '../engine/workFolders.ts';
import type { Logger } from '../logging/logger.ts';

export interface FreePass {
  pass: 'reframe' | 'follow' | 'facescan';
  runId: string;
  /** The pass's name in the log. */
  title: string;
  log: Logger;
  /** The job for this work folder; it may write further files there. */
  jobIn(workdir: string): object;
  onEvent?: (event: EngineEvent) => void;
}

/** These passes cost nothing, and the engine never asks a backend about them. */
export const placeholderApi = (jobId: string): ApiBlock => ({
  baseUrl: 'http://127.0.0.1:9',
  sessionToken: '',
  jobId,
});

/** Runs a pass in a work folder of its own, and answers its result file as parsed JSON. Null for every failure. */
export async function passResult(
  runPass: RunPass,
  { pass, runId, title, log, jobIn, onEvent }: FreePass,
): Promise<unknown> {
  let workdir: string | undefined;
  try {
    // No await before the engine runs: a cancel that came in between would find no process to stop.
    workdir = mkdtempSync(join(tmpdir(), `${WORK_FOLDER_PREFIX}${pass}-`));
    claimWorkFolder(workdir);
    const jobPath = join(workdir, JOB_FILE);
    writeJobFile(jobPath, JSON.stringify(jobIn(workdir)));
    let output: string | undefined;
    const { code } = await runPass({
      ...{ pass, jobPath, workdir, runId, log },
      onEvent(event) {
        if (event.type === 'done') [output] = event.outputs;
        onEvent?.(event);
      },
    });
    const file = code === 0 && output ? resolve(output) : '';
    if (!file.startsWith(resolve(tmpdir()) + sep) || !file.endsWith('.json')) return null;
    return JSON.parse(await readFile(file, 'utf8'));
  } catch (error) {
    log.warn(`${title} failed: ${errorText(error)}`);
    return null;
  } finally {
    if (workdir) removeWorkdir(workdir);
  }
}
