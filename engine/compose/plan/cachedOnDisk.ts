import { createHash } from 'node:crypto';
import { mkdir, readFile, rename, stat, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { builtFile } from '../../neural/builtFile.ts';

/** Null for a file that can't be read: what is wrong with it, only looking at it tells. */
async function keyOf(path: string, question: unknown): Promise<string | null> {
  const [stats, engine] = await Promise.all(
    [path, builtFile('lumvex-engine/engine.mjs')].map((file) => stat(file).catch(() => null)),
  );
  if (!stats) return null;
  // Each build may have other models and settings, and hear or frame the same file otherwise.
  return createHash('sha1')
    .update(JSON.stringify([engine?.mtimeMs, path, stats.size, stats.mtimeMs, question]))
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
  const key = folder && (await keyOf(path, question));
  if (!key) return find();
  const file = join(folder, `${key}.json`);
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
