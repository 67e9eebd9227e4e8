import { existsSync, lstatSync, realpathSync, statSync } from 'node:fs';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { isText } from '../../shared/general/typeGuards.ts';

/** A path from the page that may go to a program: with a leading "-" it would be read as an option. */
export const isSafeLocalInput = (value: unknown): value is string =>
  isText(value) && !value.startsWith('-') && existsSync(value);

export function isExistingFile(value: unknown): value is string {
  try {
    return isText(value) && statSync(value).isFile();
  } catch {
    return false;
  }
}

export function isWithin(root: string, path: string): boolean {
  if (root === '') return false;
  const folder = resolve(root);
  const target = resolve(path);
  return target === folder || target.startsWith(folder.endsWith(sep) ? folder : folder + sep);
}

export const isWithinAny = (roots: readonly string[], path: string): boolean =>
  roots.some((root) => isWithin(root, path));

/** Where a path really leads, also when its last parts don't exist yet; null for a link that leads nowhere. */
function followLinks(path: string): string | null {
  try {
    return realpathSync.native(path);
  } catch {
    // It doesn't exist yet, or is a broken link.
  }
  const folder = dirname(path);
  if (folder === path) return path;
  try {
    if (lstatSync(path).isSymbolicLink()) return null;
  } catch {
    // Nothing stands there.
  }
  const real = followLinks(folder);
  return real === null ? null : join(real, basename(path));
}

/** Like `isWithinAny`, for a path that is written to: a link inside a root must not lead out of it. */
export function leadsWithinAny(roots: readonly string[], path: string): boolean {
  // No file can have such a name: it stands for one whose drive is silent.
  const target = path.includes('\0') ? null : followLinks(path);
  if (target === null) return false;
  // First the root that the path names: another may lie on a silent drive, and a look there would stop the whole host.
  return [...roots.filter((root) => isWithin(root, path)), ...roots].some((root) => {
    const realRoot = root && followLinks(root);
    return !!realRoot && isWithin(realRoot, target);
  });
}

/** Also true for hard links and other written forms of one file. */
export function isSameFile(a: string, b: string): boolean {
  if (resolve(a) === resolve(b)) return true;
  try {
    const [first, second] = [statSync(a, { bigint: true }), statSync(b, { bigint: true })];
    return first.ino !== 0n && first.ino === second.ino && first.dev === second.dev;
  } catch {
    return false;
  }
}

export const isFiniteTrim = (value: unknown): value is { start: number; end: number } => {
  const { start, end } = (value ?? {}) as { start?: unknown; end?: unknown };
  return Number.isFinite(start) && Number.isFinite(end) && (end as number) > (start as number);
};

const CONTENT_HASH = /^[0-9a-f]{64}$/;
export const isContentHash = (value: unknown): value is string =>
  typeof value === 'string' && CONTENT_HASH.test(value);
