import { spawn } from 'node:child_process';
import { rm, stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { bounded } from '../../shared/general/bounded.ts';
import {
  type Destination,
  renderDestination as destinationOn,
  partPathFor,
} from '../../shared/job/outputPaths.ts';

const WINDOWS = process.platform === 'win32';
const STAMP_LIMIT_MS = 3_000;

/** Where a render writes its video. */
export const renderDestination = (job: Destination): string => destinationOn(job, WINDOWS);

/** Differs once another file stands at the path; "" while none does, and null while its drive is silent. */
export function fileStamp(path: string): Promise<string | null> {
  const stamp = stat(path).then(
    ({ ino, mtimeMs }) => `${ino} ${mtimeMs}`,
    () => '',
  );
  return bounded(stamp, STAMP_LIMIT_MS, null);
}

/** Where the video lies until it is whole. */
export const renderPart = (job: Destination): string => partPathFor(renderDestination(job), WINDOWS);

export const cancelledRenderParts = (job: Destination): string[] => [renderPart(job)].filter(isAbsolute);

/** Settles once they are gone: on a silent drive when it answers again. */
export async function removeRenderParts(job: Destination): Promise<void> {
  // On Windows a killed encoder holds its file a moment longer.
  const removed = cancelledRenderParts(job).map((part) =>
    rm(part, { force: true, maxRetries: 5, retryDelay: 200 }).catch(() => {}),
  );
  await Promise.all(removed);
}

/**
 * For a host that exits. A process of its own waits for the drive: a host that did so would never end while the drive is
 * silent, and no later start could open a window.
 */
export function removeRenderPartsAtExit(job: Destination): void {
  const script = 'for (const part of process.argv.slice(1)) fs.rmSync(part, { force: true })';
  spawn(process.execPath, ['-e', script, '--', ...cancelledRenderParts(job)], {
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
  });
}
