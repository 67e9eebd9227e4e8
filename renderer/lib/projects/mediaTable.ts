import type { DraftMediaEntry } from '../../../shared/records/projectFile.ts';
import { basename } from '../format/basename.ts';

/** Path → media id. */
export type MediaIds = ReadonlyMap<string, string>;

/** Names the videos of one draft by short ids. */
export interface MediaTable {
  add(path: string, hash?: string | null): string;
  entries(): DraftMediaEntry[];
  /** Seeds the next draft's table: the host keeps what it knows of a video by its id. */
  ids(): MediaIds;
}

export function createMediaTable(seed: Iterable<readonly [string, string]> = []): MediaTable {
  const known = new Map(seed);
  const used = new Map<string, DraftMediaEntry>();
  let last = 0;
  // A longer number couldn't be counted up exactly.
  for (const id of known.values()) last = Math.max(last, Number(/^m(\d{1,15})$/.exec(id)?.[1] ?? 0));
  return {
    add(path, hash = null) {
      const id = known.get(path) ?? `m${++last}`;
      known.set(path, id);
      if (!used.has(path)) used.set(path, { id, path, name: basename(path), hash });
      return id;
    },
    entries: () => [...used.values()],
    ids: () => new Map(known),
  };
}
