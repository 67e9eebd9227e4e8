import { rmSync, statSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import {
  type Destination,
  renderDestination as destinationOn,
  partPathFor,
} from '../../shared/job/outputPaths.ts';

const WINDOWS = process.platform === 'win32';

/** Where a render writes its video. */
export const renderDestination = (job: Destination): string => destinationOn(job, WINDOWS);

/** Differs once another file stands at the path; "" while none does. */
export function fileStamp(path: string): string {
  try {
    const { ino, mtimeMs } = statSync(path);
    return `${ino} ${mtimeMs}`;
  } catch {
    return '';
  }
}

/** Where the video lies until it is whole. */
export const renderPart = (job: Destination): string => partPathFor(renderDestination(job), WINDOWS);

export const cancelledRenderParts = (job: Destination): string[] => [renderPart(job)].filter(isAbsolute);

export function removeRenderParts(job: Destination): void {
  for (const part of cancelledRenderParts(job)) {
    try {
      // Synchronous, because the host may be about to exit.
      rmSync(part, { force: true });
    } catch {
      // On Windows a killed encoder holds its file a moment longer.
      rm(part, { force: true, maxRetries: 5, retryDelay: 200 }).catch(() => {});
    }
  }
}
