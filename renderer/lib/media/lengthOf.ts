import { lumvex } from '../../../bridge/client.ts';

/** A file's length in seconds; 0 when it can't be read. */
export const lengthOf = (path: string, options?: { interactive: true }): Promise<number> =>
  lumvex()
    .probeDuration(path, options)
    .catch(() => 0);
