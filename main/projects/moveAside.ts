import { closeSync, openSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { isRec } from '../../shared/general/typeGuards.ts';
import { readJson } from '../paths/readJson.ts';

const sorted = (_: string, value: unknown): unknown =>
  isRec(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value;

/** JSON that is the same for the same content, whatever the order of its fields. */
const canonicalJson = (value: unknown): string => JSON.stringify(value, sorted);

/** Mostly only the outermost fields stand in another order, and sorting those of every word takes ten times as long. */
const sameContent = (a: unknown, b: unknown): boolean =>
  JSON.stringify(sorted('', a)) === JSON.stringify(sorted('', b)) || canonicalJson(a) === canonicalJson(b);

/** Takes the first free name of an earlier copy by creating it. */
function reserveAsideName(folder: string, stem: string, timeMs: number): string {
  for (let n = 0; ; n++) {
    const name = `${stem}.aside-${timeMs}${n > 0 ? `-${n}` : ''}.json`;
    try {
      closeSync(openSync(join(folder, name), 'wx'));
      return name;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
  }
}

/**
 * Keeps a stored record under another name when the incoming one would replace different content. `contentOf` leaves
 * out what may differ. Answers the name of the copy, or null.
 */
export function moveAsideIfDifferent(
  folder: string,
  name: string,
  incoming: unknown,
  contentOf: (record: unknown) => unknown,
): string | null {
  const stored = readJson(join(folder, name));
  if (stored === undefined) return null;
  if (sameContent(contentOf(stored), contentOf(incoming))) return null;
  return moveAside(folder, name);
}

/** Keeps a stored file under the first free name of an earlier copy, and answers that name. */
export function moveAside(folder: string, name: string): string {
  const aside = reserveAsideName(folder, name.replace(/\.json$/i, ''), Date.now());
  try {
    renameSync(join(folder, name), join(folder, aside));
  } catch (error) {
    rmSync(join(folder, aside), { force: true });
    throw error;
  }
  return aside;
}
