/*
 * Keeps a short list of paths in memory and writes it to a file at each change, then tells the
 * listeners. Creating the list and adding to it both start a background pass that tests the paths
 * one after another and removes those found absent. Only one pass runs at a time; requests made
 * meanwhile are folded into one more. A path added during a pass is spared by it, as its test may
 * be out of date.
 */
import { readFileSync } from 'node:fs';
import { bounded } from '../../shared/general/bounded.ts';
import { writeFileAtomic } from '../paths/writeFileAtomic.ts';
import { isFilePresent } from './isFilePresent.ts';

const RECENT_MAX = 10;
const RECENT_CHECK_MS = 2000;

export interface RecentProjects {
  /** Newest first. */
  list(): string[];
  add(path: string): void;
  forget(path: string): void;
  onChange(callback: () => void): () => void;
}

interface RecentSettings {
  isPresent?: (path: string) => Promise<boolean>;
  checkMs?: number;
}

function readList(file: string): string[] {
  try {
    const stored: unknown = JSON.parse(readFileSync(file, 'utf8'));
    if (!Array.isArray(stored)) return [];
    // Filtering comes before the cut, so that strange entries don't take up places.
    return stored.filter((path) => typeof path === 'string').slice(0, RECENT_MAX);
  } catch {
    return [];
  }
}

/** The project files last opened or saved, kept in a file. Those that are gone are dropped in the background. */
export function createRecentProjects(
  file: string,
  { isPresent = isFilePresent, checkMs = RECENT_CHECK_MS }: RecentSettings = {},
): RecentProjects {
  let paths = readList(file);
  // Each registration gets an object of its own, so the same callback can be registered twice and
  // each stop function removes only its own entry.
  const listeners = new Set<{ callback: () => void }>();
  const prune = { running: false, again: false, added: new Set<string>(), stuck: false };

  const change = (next: string[]) => {
    paths = next;
    try {
      writeFileAtomic(file, JSON.stringify(paths));
    } catch {
      // The list lives on in memory and is written with the next change.
    }
    // Goes through a copy, so a callback may add or remove listeners while it runs.
    for (const { callback } of [...listeners]) callback();
  };

  /** Null when the test takes too long; until it settles, nothing else is tested. */
  const testPresence = (path: string): Promise<boolean | null> => {
    // A test that fails says nothing about the file, so the path is kept.
    const test = isPresent(path).catch(() => true);
    return bounded(test, checkMs, null).then((present) => {
      if (present === null) {
        prune.stuck = true;
        // Waits for the test itself and not for the bounded one, which has already given up.
        void test.then(() => {
          prune.stuck = false;
        });
      }
      return present;
    });
  };

  const prunePass = async () => {
    // Clearing and copying the paths happen without a wait between them, so additions made from
    // here on are marked for this pass.
    prune.added.clear();
    const gone = new Set<string>();
    for (const path of [...paths]) {
      if (prune.stuck) break;
      if ((await testPresence(path)) === false) gone.add(path);
    }
    // Filters the list as it is now, not the copy that was tested, so additions and removals made
    // during the waits hold.
    const kept = paths.filter((path) => !gone.has(path) || prune.added.has(path));
    if (kept.length < paths.length) change(kept);
  };

  const startPrune = async () => {
    if (prune.running) {
      prune.again = true;
      return;
    }
    prune.running = true;
    do {
      prune.again = false;
      // The flag is lowered before the pass, so a request that comes during it leads to another
      // round.
      await prunePass();
    } while (prune.again && !prune.stuck);
    prune.running = false;
  };

  void startPrune();

  return {
    list: () => [...paths],
    add(path) {
      prune.added.add(path);
      // The path is listed before the pass starts, so that a pass starting now tests it too.
      change([path, ...paths.filter((other) => other !== path)].slice(0, RECENT_MAX));
      void startPrune();
    },
    forget(path) {
      if (paths.includes(path)) change(paths.filter((other) => other !== path));
    },
    onChange(callback) {
      const listener = { callback };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
