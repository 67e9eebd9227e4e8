import { dirname, isAbsolute, relative, sep } from 'node:path';
import type { ClipsProject } from '../../../shared/records/clipsProject.ts';
import {
  FACTS_UNKNOWN_SIZE,
  type MediaEntry,
  type ProjectDraft,
  type ProjectFile,
} from '../../../shared/records/projectFile.ts';
import { stampFramingVersion } from '../framingVersion.ts';
import type { HandleEntry } from './handles.ts';
import type { MediaStats } from './mediaStats.ts';

/** The signed-in account's hash; null when there is none, undefined when the answer came too late. */
export type LiveOwner = string | null | undefined;

function relativePath(projectPath: string, path: string): string | null {
  const rel = relative(dirname(projectPath), path);
  return rel === '' || isAbsolute(rel) ? null : rel.replaceAll(sep, '/');
}

/** Changes the record of a Clips project; every other project stays as it is. */
export function withClipsRecord(
  file: ProjectFile,
  change: (record: ClipsProject) => ClipsProject,
): ProjectFile {
  if (file.mode !== 'clips') return file;
  const section = file.clips as { project: ClipsProject };
  return { ...file, clips: { ...section, project: change(section.project) } };
}

/** Adds to a draft what only the host knows. It is partial when the owner isn't known for sure. */
export async function completeDraft(
  draft: ProjectDraft,
  entry: HandleEntry,
  liveOwner: LiveOwner,
  { appVersion, stats }: { appVersion: string; stats: MediaStats },
): Promise<{ file: ProjectFile; partial: boolean }> {
  const { format, version, mode, look, media: named, app: _, savedAt: __, owner: ___, ...rest } = draft;
  const owner = liveOwner ?? entry.owner;
  entry.owner = owner;
  if (liveOwner) entry.account = liveOwner;

  const media = await Promise.all(
    named.map(async ({ id, path, name, hash }): Promise<MediaEntry> => {
      const facts = (await stats.factsFor(path)) ??
        entry.known.get(id) ?? { size: FACTS_UNKNOWN_SIZE, mtimeMs: 0 };
      entry.known.set(id, facts);
      return { id, path, rel: relativePath(entry.path, path), name, ...facts, hash };
    }),
  );
  // The format stands first: it is looked for in the file's first bytes.
  const file = {
    format,
    version,
    app: appVersion,
    savedAt: new Date().toISOString(),
    mode,
    owner,
    look,
    media,
    ...rest,
  };
  return {
    file: withClipsRecord(file, (record) => stampFramingVersion(record, appVersion)),
    partial: liveOwner === undefined || owner === null,
  };
}
