import { mkdir, mkdtemp, rm, rmdir } from 'node:fs/promises';
import { join } from 'node:path';

/** Does the work in a new folder below `parent` and removes it afterwards. Another run may have its own beside it. */
export async function inScratchFolder<T>(parent: string, work: (folder: string) => Promise<T>): Promise<T> {
  await mkdir(parent, { recursive: true });
  const folder = await mkdtemp(join(parent, 'run-'));
  try {
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true, force: true });
    await rmdir(parent).catch(() => {});
  }
}

/** The scratch of an analysis; the host's sweep knows the name. */
export const analysisScratch = (workFolder: string): string => join(workFolder, 'master_chunks');
