import type { ProjectLook } from './looks.ts';

export const PROJECT_FORMAT = 'tessary-project';
export const PROJECT_FILE_VERSION = 1;
export const PROJECT_EXT = 'tessary';
export const PROJECT_MAX_BYTES = 64 * 2 ** 20;
export const PROJECT_TITLE_MAX = 5000;
export const PROJECT_SECTION_VERSION = 1;
/** Of a Multi-cam section in which a camera has several files. */
export const MULTICAM_LIST_SECTION_VERSION = 2;
export const FACTS_UNKNOWN_SIZE = 0;
/** The host looks at no more paths in one request. */
export const MEDIA_STAT_MAX = 500;

export const isTessary = (path: string): boolean => path.toLowerCase().endsWith(`.${PROJECT_EXT}`);

export const PROJECT_MODES = ['edit', 'bulk', 'multicam', 'clips', 'street'] as const;
export type ProjectMode = (typeof PROJECT_MODES)[number];

export interface MediaEntry {
  id: string;
  path: string;
  /** Path relative to the project file's folder, or null on another drive. */
  rel: string | null;
  name: string;
  /** 0 stands for a size nobody could learn. */
  size: number;
  mtimeMs: number;
  hash: string | null;
}

export type DraftMediaEntry = Pick<MediaEntry, 'id' | 'path' | 'name' | 'hash'>;

/** One mode's work as the page builds it; the one section present has the mode's name. */
export interface ProjectDraft {
  format: typeof PROJECT_FORMAT;
  version: typeof PROJECT_FILE_VERSION;
  mode: ProjectMode;
  look: ProjectLook;
  media: DraftMediaEntry[];
  [section: string]: unknown;
}

/** A draft with what only the host knows. */
export interface ProjectFile extends ProjectDraft {
  app: string;
  savedAt: string;
  /** A hash of the account that wrote it. */
  owner: string | null;
  media: MediaEntry[];
}

export type ProjectWriteReason =
  | 'invalid'
  | 'unknown-handle'
  | 'gone'
  | 'not-a-project'
  | 'disk-full'
  | 'not-writable'
  | 'io'
  | 'account-changed';

/** `keptAside`: the file beside it that now holds what somebody else had put in its place. */
export type ProjectWriteResult =
  { ok: true; partial?: true; keptAside?: string } | { ok: false; reason: ProjectWriteReason };

export type ProjectSaveAsResult =
  { ok: true; handle: string; name: string; partial?: true } | { ok: false; reason: ProjectWriteReason };

export type ProjectOpenReason =
  | 'not-tessary'
  | 'not-found'
  | 'unreadable'
  | 'too-large'
  | 'malformed'
  | 'not-a-project'
  | 'newer-version'
  | 'newer-section';

export type ProjectOpenResult =
  | {
      ok: true;
      handle: string;
      name: string;
      project: ProjectFile;
      ownerMatches: boolean;
      /** Media id → absolute path rebuilt from the entry's `rel`. */
      relPaths: Record<string, string>;
    }
  | { ok: false; reason: ProjectOpenReason };

export interface MediaStat {
  exists: boolean;
  size: number;
}
