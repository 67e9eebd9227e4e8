import { dirname, resolve } from 'node:path';
import { readJson } from '../paths/readJson.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';

const REMEMBERED_MAX = 50;

export interface OutputRoots {
  /** The only folders into which the engine may write. */
  roots(): string[];
  /** Remembers the folder of a file that the user chose in a save dialog. */
  remember(filePath: string): void;
}

function readRemembered(file: string): string[] {
  const stored = readJson(file);
  if (!Array.isArray(stored)) return [];
  return stored.filter((path) => typeof path === 'string' && path !== '').map((path) => resolve(path));
}

export function createOutputRoots(file: string, fixed: readonly string[]): OutputRoots {
  const fixedRoots = fixed.map((path) => resolve(path));
  let remembered: string[] | null = null;
  const known = () => {
    remembered ??= readRemembered(file);
    return remembered;
  };
  return {
    roots: () => [...fixedRoots, ...known()],
    remember(filePath) {
      const folder = dirname(resolve(filePath));
      if (known().includes(folder) || fixedRoots.includes(folder)) return;
      remembered = [...known(), folder].slice(-REMEMBERED_MAX);
      try {
        writeFileAtomic(file, JSON.stringify(remembered));
      } catch {
        // The folder holds for this run at least.
      }
    },
  };
}
