import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isMissing } from '../paths/isMissing.ts';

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
