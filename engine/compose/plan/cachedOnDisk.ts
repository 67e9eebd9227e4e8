import { createHash } from 'node:crypto';
import { mkdir, readFile, rename, stat, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Part of every cache key. Increase it when transcription or framing changes its results. */
const VERSION = 3;

async function keyOf(path: string, question: unknown): Promise<string> {
  const { size, mtimeMs } = await stat(path);
  return createHash('sha1')
    .update(JSON.stringify([VERSION, path, size, mtimeMs, question]))
    .digest('hex');
}

/**
 * What was found in a file, from an earlier export of the same unchanged file when it asked the same question: people
 * export, change the look, and export again. The host keeps the folder small, oldest first.
 */
export async function cachedOnDisk<T>(
  folder: string | null,
  path: string,
  question: unknown,
  find: () => Promise<T>,
): Promise<T> {
  if (!folder) return find();
  const file = join(folder, `${await keyOf(path, question)}.json`);
  try {
    const found = JSON.parse(await readFile(file, 'utf8')) as T;
    const now = new Date();
    await utimes(file, now, now);
    return found;
  } catch {
    // No cache entry, or a damaged one.
  }
  const found = await find();
  try {
    await mkdir(folder, { recursive: true });
    const partial = `${file}.${process.pid}.part`;
    await writeFile(partial, JSON.stringify(found));
    await rename(partial, file);
  } catch {
    // A cache that can't be written must not fail the export.
  }
  return found;
}
