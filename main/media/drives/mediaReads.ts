import { dirname } from 'node:path';
import { createSlots, type Slots } from '../../lanes/slots.ts';

/** Several players read side by side from one folder. */
const READS_PER_FOLDER = 4;

/** Reads from a file in its turn; settles when the read does. */
export type ReadMedia = <T>(path: string, read: () => Promise<T>) => Promise<T>;

/**
 * The one way to the content of the user's files. A read from a drive that has fallen silent can't be ended, and keeps
 * one of the process's few file threads: with all of them taken, no project could be saved any more. So media never gets
 * more than half of them, and one folder only a few.
 */
export function createMediaReads(fileThreads: number): ReadMedia {
  const all = createSlots(Math.max(1, Math.floor(fileThreads / 2)));
  const folders = new Map<string, Slots>();
  return async (path, read) => {
    const folder = dirname(path);
    const own = folders.get(folder) ?? createSlots(READS_PER_FOLDER);
    folders.set(folder, own);
    try {
      return await own.run(() => all.run(read));
    } finally {
      if (own.active + own.waiting === 0) folders.delete(folder);
    }
  };
}
