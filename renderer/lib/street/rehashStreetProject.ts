import type { SavedStreetSource, StreetProject } from '../../../shared/records/streetProject.ts';

/** The Street record as a project file holds it: the media table names the interviews. */
export type FiledStreetProject = Omit<StreetProject, 'sources'> & {
  sources: (Omit<SavedStreetSource, 'path'> & { mediaId: string })[];
};

/** The record for the files as they were found on this machine; `liveHashes` goes from saved hash to present one. */
export function rehashStreetProject(
  record: FiledStreetProject,
  liveHashes: ReadonlyMap<string, string>,
  paths: ReadonlyMap<string, string>,
): StreetProject {
  const live = (hash: string): string => liveHashes.get(hash) ?? hash;
  const rekeyed = <T>(byHash: Record<string, T>) =>
    Object.fromEntries(Object.entries(byHash).map(([hash, value]) => [live(hash), value]));
  const { layouts, scans, handEdited, unjudged } = record;
  return {
    ...record,
    hash: live(record.hash),
    sources: record.sources.map(({ mediaId, ...source }) => ({
      ...source,
      hash: live(source.hash),
      path: paths.get(mediaId) ?? '',
    })),
    timeline: record.timeline.map((piece) => ({ ...piece, sourceHash: live(piece.sourceHash) })),
    ...(layouts && { layouts: rekeyed(layouts) }),
    ...(scans && { scans: rekeyed(scans) }),
    ...(handEdited && { handEdited: handEdited.map(live) }),
    ...(unjudged && { unjudged: unjudged.map(live) }),
  };
}
