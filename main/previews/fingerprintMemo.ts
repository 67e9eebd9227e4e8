/*
 * Keeps the last hash of each path with the file's size, times and inode, and hashes again only
 * when one of these differs. Simultaneous calls for the same path and state share one run.
 */
import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { BoundedMap } from '../../shared/general/boundedMap.ts';
import { createSingleFlight } from '../../shared/general/singleFlight.ts';
import { contentHash } from '../projects/contentHash.ts';

const FINGERPRINT_MEMO_MAX = 256;

const stateOf = ({ size, mtimeMs, ino, ctimeMs }: Stats): string => [size, mtimeMs, ino, ctimeMs].join(':');

/** Hashes a file's content once for as long as the file stays as it is. */
export function createFingerprintMemo(
  fingerprint: (path: string) => Promise<string> = contentHash,
  limit = FINGERPRINT_MEMO_MAX,
): (path: string) => Promise<string> {
  const memo = new BoundedMap<string, { state: string; hash: string }>(limit);
  const runs = createSingleFlight<string>();
  return async (path) => {
    // Read before hashing: if the file changes meanwhile, the older state is stored and the next
    // call hashes anew.
    const state = stateOf(await stat(path));
    const known = memo.get(path);
    const hash =
      known?.state === state ? known.hash : await runs.run(`${path}:${state}`, () => fingerprint(path));
    memo.set(path, { state, hash });
    return hash;
  };
}
