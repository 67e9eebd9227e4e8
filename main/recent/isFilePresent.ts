import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';

const isMissing = (error: unknown) =>
  ['ENOENT', 'ENOTDIR'].includes((error as NodeJS.ErrnoException).code ?? '');

/** Absent only when its folder stands without it: a file on a drive that isn't mounted counts as present. */
export async function isFilePresent(path: string): Promise<boolean> {
  try {
    return (await stat(path)).isFile();
  } catch (error) {
    if (!isMissing(error)) return true;
  }
  try {
    return !(await stat(dirname(path))).isDirectory();
  } catch {
    return true;
  }
}
