import { stat } from 'node:fs/promises';
import { bounded } from '../../../shared/general/bounded.ts';
import { createSingleFlight } from '../../../shared/general/singleFlight.ts';
import { isStr } from '../../../shared/general/typeGuards.ts';
import { isUncPath } from '../../../shared/looks/lookValidation.ts';
import { hasPlayableExt } from '../../../shared/media/extensions.ts';
import { MEDIA_STAT_MAX, type MediaStat } from '../../../shared/records/projectFile.ts';
import { createSlots } from '../../lanes/slots.ts';

/** How long somebody who waits for an answer is kept waiting by a slow disk or backend. */
export const STAT_LIMIT_MS = 3000;
/** The same for an autosave, which is repeated when something was late. */
export const WRITE_BOUND_MS = 300;
const MEDIA_STATS_RUNNING = 2;
const MEDIA_FACTS_FRESH_MS = 30_000;

export interface MediaFacts {
  size: number;
  mtimeMs: number;
}

/** The lower-case host of a network path, also in its long form; null for any other path. */
function uncHost(path: string): string | null {
  if (!isUncPath(path)) return null;
  const [first, second, third] = path.replaceAll('\\', '/').slice(2).toLowerCase().split('/');
  if (first !== '?' && first !== '.') return first || null;
  return (second === 'unc' && third) || null;
}

/** Sizes and times of the videos that projects name. A volume that doesn't answer never holds up a save. */
export function createMediaStats() {
  const facts = new Map<string, MediaFacts>();
  const statTimes = new Map<string, number>();
  const pickedHosts = new Set<string | null>();
  const inFlight = createSingleFlight<MediaFacts | null>();
  const lanes = createSlots(MEDIA_STATS_RUNNING);

  /** Looking at a network path logs in to its host, so a project file alone must not name one. */
  const mayStat = (path: unknown): path is string =>
    isStr(path) &&
    !path.startsWith('-') &&
    hasPlayableExt(path) &&
    (!isUncPath(path) || pickedHosts.has(uncHost(path)));

  async function readFacts(path: string): Promise<MediaFacts | null> {
    const stats = await stat(path).catch(() => null);
    statTimes.set(path, performance.now());
    if (!stats?.isFile()) return null;
    const found = { size: stats.size, mtimeMs: stats.mtimeMs };
    facts.set(path, found);
    return found;
  }

  function statFacts(path: string, { background = false } = {}): Promise<MediaFacts | null> {
    if (!background && inFlight.pending(path)) lanes.promote((tag) => tag === path);
    return inFlight.run(path, () => lanes.run(() => readFacts(path), path, { background }));
  }

  return {
    mayStat,
    statFacts,
    /** The user chose this path in a dialog. */
    notePicked(path: string): void {
      const host = uncHost(path);
      if (host) pickedHosts.add(host);
    },
    /** What an opened file says of a video holds until the disk says otherwise. */
    remember(path: string, stored: MediaFacts): void {
      if (hasPlayableExt(path)) facts.set(path, stored);
    },
    async factsFor(path: string): Promise<MediaFacts | undefined> {
      const isStale =
        performance.now() - (statTimes.get(path) ?? Number.NEGATIVE_INFINITY) > MEDIA_FACTS_FRESH_MS;
      if (isStale && mayStat(path))
        await bounded(statFacts(path, { background: true }), WRITE_BOUND_MS, null);
      return facts.get(path);
    },
    async mediaStat(paths: unknown): Promise<MediaStat[]> {
      const statOf = async (path: unknown, index: number): Promise<MediaStat> => {
        const isAsked = index < MEDIA_STAT_MAX && mayStat(path);
        const found = isAsked ? await bounded(statFacts(path), STAT_LIMIT_MS, null) : null;
        return { exists: found !== null, size: found?.size ?? 0 };
      };
      return Array.isArray(paths) ? Promise.all(paths.map(statOf)) : [];
    },
  };
}

export type MediaStats = ReturnType<typeof createMediaStats>;
