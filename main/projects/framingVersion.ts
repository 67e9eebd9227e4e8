import type { ClipsProject } from '../../shared/records/clipsProject.ts';

/** Names the app version that made the record's framing. */
export function stampFramingVersion(record: ClipsProject, version: string): ClipsProject {
  const { framingVersion: _, ...rest } = record;
  return Object.keys(record.framing ?? {}).length > 0 ? { ...rest, framingVersion: version } : rest;
}

/** Another version's framing may no longer fit what this one draws. */
export function dropStaleFraming(record: ClipsProject, version: string): ClipsProject {
  if (record.framingVersion === version) return record;
  const { framing: _, framingVersion: __, ...rest } = record;
  return rest;
}
