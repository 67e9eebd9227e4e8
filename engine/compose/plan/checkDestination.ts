import { constants } from 'node:fs';
import { access, mkdir, statfs } from 'node:fs/promises';
import { dirname } from 'node:path';
import { folderFull } from '../../../shared/errors/diskFull.ts';
import { PassError } from '../../protocol/pass.ts';

/** Hardly a second of video. */
const LEAST_ROOM = 2 ** 20;

/** Creates the output folder. Called first, so that a bad destination fails before minutes of analysis. */
export async function checkDestination(destination: string): Promise<void> {
  const folder = dirname(destination);
  try {
    await mkdir(folder, { recursive: true });
    await access(folder, constants.W_OK);
  } catch (error) {
    throw new PassError('probe', `The video can't be saved in "${folder}". Choose another folder.`, {
      cause: error,
    });
  }
  const drive = await statfs(folder).catch(() => null);
  // Some network drives don't tell their size.
  if (drive && drive.blocks > 0 && drive.bavail * drive.bsize < LEAST_ROOM)
    throw new PassError('probe', folderFull(folder));
}
