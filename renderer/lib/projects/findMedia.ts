import {
  FACTS_UNKNOWN_SIZE,
  MEDIA_STAT_MAX,
  type MediaEntry,
  type MediaStat,
} from '../../../shared/records/projectFile.ts';
import { basename } from '../format/basename.ts';

export type AskStats = (paths: string[]) => Promise<MediaStat[]>;
type Entry = Pick<MediaEntry, 'id' | 'path' | 'name' | 'size'>;

/** By size alone: a copy has another time, and may have another name. */
const sameVideo = ({ size }: Entry, stat: MediaStat | undefined): boolean =>
  stat?.exists === true && (size === FACTS_UNKNOWN_SIZE || size === stat.size);

async function statAll(paths: readonly string[], ask: AskStats): Promise<MediaStat[]> {
  const stats: MediaStat[] = [];
  for (let at = 0; at < paths.length; at += MEDIA_STAT_MAX)
    stats.push(...(await ask(paths.slice(at, at + MEDIA_STAT_MAX))));
  return stats;
}

/** Media id → the first of its candidates that is the same video. */
async function pick(
  entries: readonly Entry[],
  candidatesOf: (entry: Entry) => string[],
  ask: AskStats,
): Promise<Map<string, string>> {
  const candidates = entries.flatMap((entry) =>
    [...new Set(candidatesOf(entry))].map((path) => ({ entry, path })),
  );
  const stats = await statAll(
    candidates.map(({ path }) => path),
    ask,
  );
  const found = new Map<string, string>();
  for (const [index, { entry, path }] of candidates.entries())
    if (!found.has(entry.id) && sameVideo(entry, stats[index])) found.set(entry.id, path);
  return found;
}

/** Looks where each video was, then where it lies if it has moved with the project. */
export function findMedia(
  entries: readonly Entry[],
  relPaths: Readonly<Record<string, string>>,
  ask: AskStats,
) {
  const beside = new Map(Object.entries(relPaths));
  return pick(entries, ({ id, path }) => [path, beside.get(id) ?? path], ask);
}

function siblingPath(located: string, name: string): string {
  const folder = located.slice(0, located.length - basename(located).length);
  // A name out of a project file must not lead into another folder.
  return folder + basename(folder + name);
}

/** Looks for the entries by name in the folder of a video that the user has located. */
export const findSiblings = (missing: readonly Entry[], located: string, ask: AskStats) =>
  pick(missing, ({ name }) => [siblingPath(located, name)], ask);

export async function checkLocated(
  entry: Entry,
  path: string,
  ask: AskStats,
): Promise<'same' | 'other-size' | 'unreadable'> {
  const [stat] = await ask([path]);
  if (!stat?.exists) return 'unreadable';
  return sameVideo(entry, stat) ? 'same' : 'other-size';
}
