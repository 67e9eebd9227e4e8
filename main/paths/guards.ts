import { existsSync, statSync } from 'node:fs';
import { resolve, sep } from 'node:path';

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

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
