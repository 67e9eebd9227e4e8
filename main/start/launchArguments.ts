import { posix, resolve, win32 } from 'node:path';
import { fileURLToPath } from 'node:url';
import { isTessary } from '../../shared/records/projectFile.ts';

export const URL_SCHEME = 'lumvex';
/** At least two characters: the drive letter of a Windows path is no scheme. */
const SCHEME = /^[a-z][a-z0-9+.-]+:/i;

/** The last part of a path of any system. Only Windows separates by backslashes; elsewhere one is part of a name. */
export const fileName = (path: string): string => (path.startsWith('/') ? posix : win32).basename(path);

const pathFromFileUrl = (url: string): string | null => {
  try {
    return fileURLToPath(url);
  } catch {
    return null;
  }
};

/** The project files among a launch's arguments, made absolute. */
export function tessaryPathsFromArgv(argv: readonly string[], workingFolder: string): string[] {
  return argv.flatMap((argument) => {
    if (argument.startsWith('-')) return [];
    const scheme = SCHEME.exec(argument)?.[0].toLowerCase();
    if (scheme && scheme !== 'file:') return [];
    const path = scheme ? pathFromFileUrl(argument) : argument;
    return path !== null && isTessary(path) ? [resolve(workingFolder, path)] : [];
  });
}

export const lumvexUrlFromArgv = (argv: readonly string[]): string | null =>
  argv.find((argument) => argument.startsWith(`${URL_SCHEME}://`)) ?? null;
