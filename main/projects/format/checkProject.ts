/*
 * Decides whether parsed JSON is a project that can be used, and answers a cleaned copy or the
 * reason for refusing it. The outer fields come first, then the version of the section, then the
 * media table, whose ids the check of the mode's section needs. `SECTIONS` picks that check by
 * mode. Files and drafts take the same path; only a file must also carry the host's fields.
 */
import { CLIPS_PROJECT_VERSION } from '../../../shared/clips/clipsLimits.ts';
import { isNum, isRec, isStr, isText } from '../../../shared/general/typeGuards.ts';
import { without } from '../../../shared/general/without.ts';
import { isOneOf } from '../../../shared/looks/lookKeys.ts';
import {
  MULTICAM_LIST_SECTION_VERSION,
  PROJECT_FILE_VERSION,
  PROJECT_FORMAT,
  PROJECT_MODES,
  PROJECT_SECTION_VERSION,
  type ProjectDraft,
  type ProjectFile,
  type ProjectMode,
} from '../../../shared/records/projectFile.ts';
import { STREET_PROJECT_VERSION } from '../../../shared/street/streetLimits.ts';
import { clipsSection } from './clipsSection.ts';
import { isProjectLook } from './isProjectLook.ts';
import { multicamSection } from './multicamSection.ts';
import { queueSection } from './queueSection.ts';
import { type Fields, isHashText, type SectionCheck, withCappedText } from './sectionFields.ts';
import { streetSection } from './streetSection.ts';

type Reason = 'not-a-project' | 'newer-version' | 'newer-section' | 'malformed';
type Checked<Document> = { ok: true; document: Document } | { ok: false; reason: Reason };

interface SectionKind {
  versionOf(section: Fields): unknown;
  newest: number;
  check: SectionCheck;
}

const ownVersion = (section: Fields): unknown => section.sectionVersion;
/**
 * These modes keep their version inside the record. Without a record the null is never above the
 * newest, so the section's own check decides.
 */
const recordVersion = ({ project }: Fields): unknown => (isRec(project) ? project.version : null);

const SECTIONS: Readonly<Record<ProjectMode, SectionKind>> = {
  edit: { versionOf: ownVersion, newest: PROJECT_SECTION_VERSION, check: queueSection },
  bulk: { versionOf: ownVersion, newest: PROJECT_SECTION_VERSION, check: queueSection },
  multicam: { versionOf: ownVersion, newest: MULTICAM_LIST_SECTION_VERSION, check: multicamSection },
  clips: { versionOf: recordVersion, newest: CLIPS_PROJECT_VERSION, check: clipsSection },
  street: { versionOf: recordVersion, newest: STREET_PROJECT_VERSION, check: streetSection },
};

/**
 * Only a whole number can be newer: the text "1" is not, and ends as 'malformed'.
 */
const isAbove = (version: unknown, newest: number): boolean =>
  Number.isInteger(version) && (version as number) > newest;

const hasFileFacts = ({ size, mtimeMs, rel }: Fields): boolean =>
  isNum(size) && size >= 0 && isNum(mtimeMs) && (rel === null || isStr(rel));

/** Null for a table with a broken or a repeated entry. */
function mediaIds(media: unknown, strict: boolean): Set<string> | null {
  if (!Array.isArray(media)) return null;
  const ids = new Set<string>();
  for (const entry of media) {
    // A repeated id would leave it open which video a section means.
    if (!isRec(entry) || !isText(entry.id) || ids.has(entry.id)) return null;
    if (!isText(entry.path) || !isText(entry.name)) return null;
    if ((entry.hash !== null && !isHashText(entry.hash)) || (strict && !hasFileFacts(entry))) return null;
    ids.add(entry.id);
  }
  return ids;
}

/** Strict for a file, which must also hold what the host adds to a draft. */
function check(raw: unknown, strict: boolean): Checked<unknown> {
  const refuse = (reason: Reason) => ({ ok: false, reason }) as const;
  if (!isRec(raw) || raw.format !== PROJECT_FORMAT) return refuse('not-a-project');
  // Newer comes before unequal, so that a file from a later version is told apart from a broken
  // one.
  if (isAbove(raw.version, PROJECT_FILE_VERSION)) return refuse('newer-version');
  if (raw.version !== PROJECT_FILE_VERSION) return refuse('malformed');
  if (strict && !(isStr(raw.app) && isStr(raw.savedAt) && (raw.owner === null || isStr(raw.owner))))
    return refuse('malformed');

  const { mode, look } = raw;
  if (!isOneOf(mode, PROJECT_MODES)) return refuse('malformed');
  const given = raw[mode];
  if (!isRec(given)) return refuse('malformed');
  const kind = SECTIONS[mode];
  // Asked before the contents are checked, as a newer section may have a shape that would only
  // look broken here.
  if (isAbove(kind.versionOf(given), kind.newest)) return refuse('newer-section');

  const ids = mediaIds(raw.media, strict);
  // An empty table gives an empty set, which is truthy, so the section is still checked; only null
  // skips it.
  const section = ids && kind.check(given, ids);
  if (!section || !isProjectLook(look)) return refuse('malformed');
  const otherModes = PROJECT_MODES.filter((other) => other !== mode);
  const cleanLook = { ...look, title: withCappedText(look.title) };
  // The checked section replaces the given one and the sections of other modes are left out.
  // Unknown fields stay: an edit project loses a stray `clips` but keeps `unknown`.
  return { ok: true, document: { ...without(raw, otherModes), look: cleanLook, [mode]: section } };
}

export const parseProjectFile = (raw: unknown) => check(raw, true) as Checked<ProjectFile>;
export const parseProjectDraft = (raw: unknown) => check(raw, false) as Checked<ProjectDraft>;
