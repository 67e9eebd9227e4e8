import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';

/** Names a version of a file in the caches: saving it again gives a new key. */
export async function sourceKey(path: string): Promise<string> {
  const { mtimeMs } = await stat(path);
  return createHash('sha1').update(`${path}:${mtimeMs}`).digest('hex');
}

/** Stays the same for as long as the file does; null when it can't be read. */
export const fileVersion = (path: string): Promise<string | null> =>
  stat(path).then(
    ({ size, mtimeMs }) => `${size}:${mtimeMs}`,
    () => null,
  );
