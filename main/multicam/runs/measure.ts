/*
 * Runs a "measure" pass of the engine over a rig and reads the span in seconds from the file it
 * leaves in the folder. The pass reports through `send`, which sets `measured`; the file is read
 * only if that flag is set. Failures met here are logged as warnings and give null.
 */
import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { errorText } from '../../../shared/general/errorText.ts';
import { isNum } from '../../../shared/general/typeGuards.ts';
import { MEASURED_FILE } from '../../../shared/multicam/workFiles.ts';
import type { EngineEvent } from '../../../shared/records/engineEvent.ts';
import type { MulticamJob, Rig } from '../../../shared/records/multicam.ts';
import { removeJobFiles, stampWritten } from '../../engine/jobFiles.ts';
import type { Logger } from '../../logging/logger.ts';
import { engineCameras } from '../engineJob.ts';
import { type PassServices, runMulticamPass } from './multicamPass.ts';

/** The true length of a shoot whose cameras have several files, or null. Nothing of this run reaches the page. */
export async function runMulticamMeasure(
  services: PassServices,
  { rig, runId, folder, log }: { rig: Rig; runId: string; folder: string; log: Logger },
): Promise<number | null> {
  const api = { baseUrl: 'http://localhost', sessionToken: '', jobId: 'measure' };
  const job = { mode: 'multicam', ...engineCameras(rig), outputDir: '', api } as MulticamJob;
  const file = join(folder, MEASURED_FILE);
  const warn = (why: string): null => {
    log.warn(`the shoot could not be measured: ${why}`, { runId });
    return null;
  };
  let measured = false;
  const send = (event: EngineEvent): void => {
    if (event.type === 'error') warn(event.message);
    // A "done" counts only when its first output is the expected file; with no outputs, the empty
    // path resolves to the current directory and doesn't match.
    if (event.type === 'done') measured = resolve(event.outputs[0] ?? '') === resolve(file);
  };
  await runMulticamPass(services, { pass: 'measure', job, folder, runId, send, log });
  if (!measured) return null;
  const written = stampWritten(file);
  try {
    const { spanSec } = JSON.parse(await readFile(file, 'utf8'));
    // Zero, negative and non-numeric spans give null; a file holding bare `null` makes the
    // destructuring throw and lands in the catch.
    return isNum(spanSec) && spanSec > 0 ? spanSec : warn('it has no length');
  } catch (error) {
    return warn(errorText(error));
  } finally {
    removeJobFiles(written);
  }
}
