import { isAbsolute } from 'node:path';
import {
  type Destination,
  renderDestination as destinationOn,
  partPathFor,
} from '../../shared/job/outputPaths.ts';

const WINDOWS = process.platform === 'win32';

/** Where a render writes its video. */
export const renderDestination = (job: Destination): string => destinationOn(job, WINDOWS);

export function cancelledRenderParts(job: Destination): string[] {
  const destination = renderDestination(job);
  return isAbsolute(destination) ? [partPathFor(destination, WINDOWS)] : [];
}
