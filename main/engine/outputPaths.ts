import { rmSync } from 'node:fs';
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

export function removeRenderParts(job: Destination): void {
  // Waited for, a drive that fell silent during the export would stop the host. On Windows a killed encoder holds its
  // file a moment longer.
  for (const part of cancelledRenderParts(job))
    rm(part, { force: true, maxRetries: 5, retryDelay: 200 }).catch(() => {});
}

/** For a host that exits, which does nothing that takes time any more. */
export function removeRenderPartsNow(job: Destination): void {
  for (const part of cancelledRenderParts(job)) {
    try {
      rmSync(part, { force: true });
    } catch {
      // On Windows a killed encoder may still hold it.
    }
  }
}
