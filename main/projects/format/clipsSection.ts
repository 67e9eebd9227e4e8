/*
 * Checks the clips record of a project and answers a cleaned copy, or null to refuse the file. The
 * record's own shape is tested first, then its source against the media table. Broken words,
 * highlights or counters refuse the whole section, while long titles are cut and unsound layouts
 * dropped.
 */
import { CLIP_TITLE_MAX, CLIPS_PROJECT_VERSION, NICHE_MAX } from '../../../shared/clips/clipsLimits.ts';
import { parseNiche } from '../../../shared/clips/parseNiche.ts';
import { isLayoutDocShape } from '../../../shared/framing/isLayoutDocShape.ts';
import {
  absentOr,
  isListOf,
  isNum,
  isRec,
  isRecOf,
  isStr,
  isStrArr,
} from '../../../shared/general/typeGuards.ts';
import { isOneOf } from '../../../shared/looks/lookKeys.ts';
import { HIGHLIGHT_STATUSES } from '../../../shared/records/clipsProject.ts';
import { isSpan } from '../../../shared/records/time.ts';
import { sanitizeHighlightAutoEdit } from '../migrateProject.ts';
import { type Fields, isWordList, namesMedia, type SectionCheck, withoutPaths } from './sectionFields.ts';

/**
 * All five must be present as lists of strings; a missing one refuses the record.
 */
const KEY_LISTS = ['hiddenWords', 'cutWords', 'cutGaps', 'autoCutWords', 'autoCutGaps'];

/**
 * A clip of no length is refused: with `start` and `end` both 0, `start < end` fails.
 */
const isHighlight = (value: unknown): value is Fields & { title: string } =>
  isSpan(value) &&
  value.start < value.end &&
  isStr(value.id) &&
  isStr(value.title) &&
  isOneOf(value.status, HIGHLIGHT_STATUSES);

/** A record of today's version only: one in a project file is never migrated. */
function parseClipsBody(record: unknown): Fields | null {
  // The highlights are tested ahead of the rest because they are mapped below even when `isSound`
  // is false, and the mapping needs their titles to be strings.
  if (!isRec(record) || !isListOf(record.highlights, isHighlight)) return null;
  const isSound =
    record.version === CLIPS_PROJECT_VERSION &&
    isWordList(record.words, 'text') &&
    isRecOf(record.wordOverrides, isStr) &&
    KEY_LISTS.every((key) => isStrArr(record[key])) &&
    absentOr(record.cutEdges, (edges) => isRecOf(edges, isNum)) &&
    [record.layouts, record.framing].every((byHighlight) => absentOr(byHighlight, isRec)) &&
    Number.isInteger(record.runSeq) &&
    (record.runSeq as number) >= 0 &&
    [record.createdAt, record.updatedAt].every(isStr) &&
    [record.transcriptUnpaid, record.transcriptBegun].every((flag) =>
      absentOr(flag, (set) => set === true),
    ) &&
    absentOr(record.speakerParts, (parts) => isListOf(parts, isNum) && parts.every((sec) => sec >= 0)) &&
    absentOr(record.niche, (niche) => isStr(niche) && niche.length <= NICHE_MAX) &&
    absentOr(record.detectedNiche, (niche) => parseNiche(niche) !== null);
  // One long title must not make the whole project unsavable.
  const highlights = record.highlights.map((one) => ({
    ...sanitizeHighlightAutoEdit(one),
    title: one.title.slice(0, CLIP_TITLE_MAX),
  }));
  return isSound ? { ...record, highlights } : null;
}

export const clipsSection: SectionCheck = (section, mediaIds) => {
  const record = parseClipsBody(section.project);
  if (!record || !namesMedia(record.source, mediaIds) || !isNum(record.source.durationSec)) return null;
  // Only the copy loses its paths; the id that `namesMedia` matched remains to name the video.
  const project: Fields = { ...record, source: withoutPaths(record.source) };
  // One unsound layout costs only itself: `{ h1: { version: 2 } }` becomes `{}`, and the highlight
  // stays.
  if (isRec(record.layouts))
    project.layouts = Object.fromEntries(
      Object.entries(record.layouts).filter(([, doc]) => isLayoutDocShape(doc)),
    );
  return { ...section, project };
};
