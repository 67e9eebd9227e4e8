import { constants } from 'node:fs';
import { access, mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { PassError } from '../../protocol/pass.ts';

/** Makes the output's folder. Before minutes of listening and framing, not after them. */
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
