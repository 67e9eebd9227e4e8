import { constants } from 'node:fs';
import { access, mkdir, open, rm, statfs } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { folderFull } from '../../../shared/errors/diskFull.ts';
import { partPathFor } from '../../../shared/job/outputPaths.ts';
import { PassError } from '../../protocol/pass.ts';

/** Hardly a second of video. */
const LEAST_ROOM = 2 ** 20;

/** Sticks and shared folders refuse names with a colon or a question mark, which may come from the recording. */
async function tryName(destination: string): Promise<void> {
  const partial = partPathFor(destination, process.platform === 'win32');
  try {
    const file = await open(partial, 'wx');
    await file.close();
    await rm(partial);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return;
    const [name, folder] = [basename(destination), dirname(destination)];
    throw new PassError(
      'probe',
      `The video can't be saved as "${name}" in "${folder}". Choose another name or folder.`,
      { cause: error },
    );
  }
}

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
  await tryName(destination);
}
