export const PROJECT_EXT = 'tessary';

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

/** A checked project file; the one section present has the mode's name. */
export interface ProjectFile {
  format: 'tessary-project';
  version: 1;
  app: string;
  savedAt: string;
  mode: ProjectMode;
  owner: string | null;
  look: Record<string, unknown>;
  media: MediaEntry[];
  [section: string]: unknown;
}

export type ProjectWriteReason =
  'invalid' | 'unknown-handle' | 'gone' | 'not-a-project' | 'io' | 'account-changed';

export type ProjectWriteResult = { ok: true; partial?: true } | { ok: false; reason: ProjectWriteReason };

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
