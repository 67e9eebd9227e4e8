import { readdirSync, statSync } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { ANALYSIS_FILE } from '../../shared/multicam/workFiles.ts';
import { isMissing } from '../paths/isMissing.ts';
import { externalVolume, resolveCacheDir, shortHash } from './workFolders.ts';

/** The names in a folder; null when it can't be listed, which must not be taken for "no work". */
type FolderWork = string[] | null;

const visible = (names: string[]): string[] => names.filter((name) => !name.startsWith('.'));

function workIn(folder: string): FolderWork {
  try {
    return visible(readdirSync(folder));
  } catch (error) {
    return isMissing(error) ? [] : null;
  }
}

async function workInAsync(folder: string): Promise<FolderWork> {
  try {
    return visible(await readdir(folder));
  } catch (error) {
    return isMissing(error) ? [] : null;
  }
}

export const multicamSub = (paths: readonly string[]): string => `multicam/${shortHash(paths.join('\n'))}`;

/** Array sort's own order compares UTF-16 code units, as the folder names in use were made. */
const sorted = (inputs: readonly string[]): string[] => [...inputs].sort();

/** Which of the two copies holds a rig's work, or null. `timeOf` answers -Infinity for what it can't read. */
export function workdirFrom(
  external: string,
  internal: string,
  inExternal: FolderWork,
  inInternal: FolderWork,
  timeOf: (path: string) => number,
): string | null {
  if (inExternal === null) return external;
  if (inInternal === null) return internal;
  if (inInternal.length === 0) return inExternal.length > 0 ? external : null;
  if (inExternal.length === 0) return internal;
  const newest = (folder: string, names: string[]) =>
    Math.max(...names.map((name) => timeOf(join(folder, name))));
  const plans = [inExternal, inInternal].map((names) => names.filter((name) => name === ANALYSIS_FILE));
  const [externalPlan = [], internalPlan = []] = plans;
  if (externalPlan.length > 0 && internalPlan.length === 0) return external;
  if (internalPlan.length > 0 && externalPlan.length === 0) return internal;
  const [left, right] = externalPlan.length > 0 ? [externalPlan, internalPlan] : [inExternal, inInternal];
  return newest(internal, right) > newest(external, left) ? internal : external;
}

const timeOfSync = (path: string): number => {
  try {
    return statSync(path).mtimeMs;
  } catch {
    return Number.NEGATIVE_INFINITY;
  }
};

/** Where a key's folder may lie: beside the anchor's footage, and under the internal root. */
function places(
  anchor: string,
  internalRoot: string,
  subPath: string,
): { external: string | null; internal: string } {
  const volume = externalVolume(anchor);
  return {
    external: volume && join(volume, '.lumvex-cache', subPath),
    internal: join(internalRoot, subPath),
  };
}

const internalOnly = (internal: string, work: FolderWork): string | null =>
  work === null || work.length > 0 ? internal : null;

function findFor(anchor: string, internalRoot: string, subPath: string): string | null {
  const { external, internal } = places(anchor, internalRoot, subPath);
  if (!external) return internalOnly(internal, workIn(internal));
  return workdirFrom(external, internal, workIn(external), workIn(internal), timeOfSync);
}

async function findForAsync(anchor: string, internalRoot: string, subPath: string): Promise<string | null> {
  const { external, internal } = places(anchor, internalRoot, subPath);
  if (!external) return internalOnly(internal, await workInAsync(internal));
  const [inExternal, inInternal] = await Promise.all([workInAsync(external), workInAsync(internal)]);
  const times = new Map<string, number>();
  if (inExternal?.length && inInternal?.length) {
    const entries = [
      ...inExternal.map((name) => join(external, name)),
      ...inInternal.map((name) => join(internal, name)),
    ];
    await Promise.all(
      entries.map(async (path) => {
        times.set(
          path,
          await stat(path).then(
            ({ mtimeMs }) => mtimeMs,
            () => Number.NEGATIVE_INFINITY,
          ),
        );
      }),
    );
  }
  return workdirFrom(
    external,
    internal,
    inExternal,
    inInternal,
    (path) => times.get(path) ?? Number.NEGATIVE_INFINITY,
  );
}

/** The keys under which a rig's folder may stand: the set of its files, and, for older folders, their order. */
function keysOf(inputs: readonly string[]): { anchor: string; subPath: string }[] {
  const set = sorted(inputs);
  const keys = [
    { anchor: set[0] ?? '', subPath: multicamSub(set) },
    { anchor: inputs[0] ?? '', subPath: multicamSub(inputs) },
  ];
  return keys[0]?.subPath === keys[1]?.subPath ? keys.slice(0, 1) : keys;
}

/** The existing work folder of a rig, or null; makes nothing. */
export function findMulticamWorkdir(inputs: readonly string[], internalRoot: string): string | null {
  for (const { anchor, subPath } of keysOf(inputs)) {
    const found = findFor(anchor, internalRoot, subPath);
    if (found) return found;
  }
  return null;
}

/** The same without blocking on the footage's volume; may name a folder that is empty or missing. */
export async function existingMulticamWorkdir(
  inputs: readonly string[],
  internalRoot: string,
): Promise<string | null> {
  const keys = keysOf(inputs);
  const [only] = keys;
  if (only && keys.length === 1 && !externalVolume(only.anchor)) return join(internalRoot, only.subPath);
  for (const { anchor, subPath } of keys) {
    const found = await findForAsync(anchor, internalRoot, subPath);
    if (found) return found;
  }
  return null;
}

export function multicamWorkdirFor(inputs: readonly string[], internalRoot: string): string {
  const existing = findMulticamWorkdir(inputs, internalRoot);
  if (existing) return existing;
  const set = sorted(inputs);
  return resolveCacheDir(set[0] ?? '', internalRoot, multicamSub(set));
}
