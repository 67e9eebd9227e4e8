import { isRec } from '../../../shared/general/typeGuards.ts';
import type { ProjectLook } from '../../../shared/records/looks.ts';
import {
  PROJECT_FILE_VERSION,
  PROJECT_FORMAT,
  type ProjectDraft,
  type ProjectMode,
} from '../../../shared/records/projectFile.ts';
import { wordsJson } from '../../../shared/records/wordsJson.ts';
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

/** Unlike `join`, this copies none of the texts. */
const listed = (texts: readonly string[]): string =>
  texts.reduce((list, text) => (list ? `${list},${text}` : text), '');

/** As `JSON.stringify`, but a transcript is written out only once, and is not copied until the text is read. */
function jsonOf(value: unknown, key = ''): string {
  if (key === 'words' && Array.isArray(value)) return wordsJson(value);
  if (key === 'previews' && Array.isArray(value))
    return `[${listed(value.map((preview) => jsonOf(preview)))}]`;
  if (!isRec(value)) return JSON.stringify(value);
  const fields = Object.entries(value).filter(([, field]) => field !== undefined);
  return `{${listed(fields.map(([name, field]) => `${JSON.stringify(name)}:${jsonOf(field, name)}`))}}`;
}

const NO_TIMES = { createdAt: '', updatedAt: '' };

const clipsRecordOf = ({ clips }: ProjectDraft): Record<string, unknown> | null =>
  isRec(clips) && isRec(clips.project) ? clips.project : null;

/** Equal for drafts that hold the same work: a new time stamp alone is no change. */
export function projectWriteKey(draft: ProjectDraft): string {
  const record = clipsRecordOf(draft);
  return jsonOf(record ? { ...draft, clips: { project: { ...record, ...NO_TIMES } } } : draft);
}

/** The draft as JSON: its key, unless that leaves out the times. */
export const fileText = (draft: ProjectDraft, key: string): string =>
  clipsRecordOf(draft) ? jsonOf(draft) : key;
