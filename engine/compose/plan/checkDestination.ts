import { constants } from 'node:fs';
import { access, mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { PassError } from '../../protocol/pass.ts';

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
}
