import { isRec } from '../../../shared/general/typeGuards.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import {
  PROJECT_FILE_VERSION,
  PROJECT_FORMAT,
  type ProjectDraft,
  type ProjectMode,
} from '../../../shared/records/projectFile.ts';
import type { MediaTable } from './mediaTable.ts';
import { adapterOf } from './projectAdapter.ts';

/** Null when the mode has nothing that could be saved. */
export function buildDraft(mode: ProjectMode, look: ProjectLook, media: MediaTable): ProjectDraft | null {
  const section = adapterOf(mode)?.build(media);
  if (!section) return null;
  return {
    format: PROJECT_FORMAT,
    version: PROJECT_FILE_VERSION,
    mode,
    look,
    media: media.entries(),
    [mode]: section,
  };
}

const NO_TIMES = { createdAt: '', updatedAt: '' };

const clipsRecordOf = ({ clips }: ProjectDraft): Record<string, unknown> | null =>
  isRec(clips) && isRec(clips.project) ? clips.project : null;

/** Equal for drafts that hold the same work: a new time stamp alone is no change. */
export function projectWriteKey(draft: ProjectDraft): string {
  const record = clipsRecordOf(draft);
  return JSON.stringify(record ? { ...draft, clips: { project: { ...record, ...NO_TIMES } } } : draft);
}

/** The draft as JSON. Made from its key where it can be, since hours of words take long to write out twice. */
export function fileText(draft: ProjectDraft, key: string): string {
  const record = clipsRecordOf(draft);
  if (!record) return key;
  const tailOf = ({ createdAt, updatedAt }: Record<string, unknown>): string =>
    `${JSON.stringify({ createdAt, updatedAt, source: record.source }).slice(1)}}}`;
  const blankTail = tailOf(NO_TIMES);
  return key.endsWith(blankTail) ? key.slice(0, -blankTail.length) + tailOf(record) : JSON.stringify(draft);
}
