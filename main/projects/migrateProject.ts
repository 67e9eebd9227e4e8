import { CLIPS_PROJECT_VERSION } from '../../shared/clips/clipsLimits.ts';
import { isRec } from '../../shared/general/typeGuards.ts';
import type { ClipsProject } from '../../shared/records/clipsProject.ts';
import type { Span } from '../../shared/records/time.ts';

type Fields = Record<string, unknown>;

/** Lists that came with later versions, the latest last. */
const LATER_LISTS = ['hiddenWords', 'cutWords', 'cutGaps', 'autoCutWords', 'autoCutGaps'];
/** How many of them each version still lacked. */
const LACKING: ReadonlyMap<unknown, number> = new Map([
  [1, 5],
  [2, 5],
  [3, 5],
  [4, 3],
  [5, 2],
  [6, 0],
]);

/** The first version told an edited clip by its bounds alone. */
const markEdited = (highlight: Fields): Fields => {
  const { start, end, aiStart = null, aiEnd = null } = highlight;
  const userEdited = aiStart !== null && aiEnd !== null && (start !== aiStart || end !== aiEnd);
  return { ...highlight, userEdited, startLine: null, endLine: null };
};

/** The record in today's form; null for one that isn't known, or is newer than this program. */
function migrateVersion(raw: unknown): ClipsProject | null {
  if (!isRec(raw)) return null;
  const { version } = raw;
  const lacking = LACKING.get(version);
  if (lacking === undefined) return null;
  const record: Fields = { ...raw, version: CLIPS_PROJECT_VERSION };
  for (const name of LATER_LISTS.slice(LATER_LISTS.length - lacking)) record[name] = [];
  if (version === 2) record.wordOverrides ??= {};
  if (version === 1) {
    record.wordOverrides = {};
    record.runSeq = 1;
    record.highlights = (Array.isArray(raw.highlights) ? raw.highlights : []).map(markEdited);
  }
  return record as unknown as ClipsProject;
}

function asSpan(value: unknown): Span | null {
  const { start, end } = isRec(value) ? value : {};
  return Number.isFinite(start) &&
    Number.isFinite(end) &&
    (start as number) >= 0 &&
    (end as number) > (start as number)
    ? { start: start as number, end: end as number }
    : null;
}

/** Keeps of an automatic edit only what can be read: a broken span would break the clip's cut. */
export function sanitizeHighlightAutoEdit<Clip extends object>(highlight: Clip): Clip {
  if (!isRec(highlight) || !('autoZoomsRemoved' in highlight || 'autoTrim' in highlight)) return highlight;
  const { autoZoomsRemoved, autoTrim, ...rest } = highlight;
  const removed = (Array.isArray(autoZoomsRemoved) ? autoZoomsRemoved : [])
    .map(asSpan)
    .filter((span) => span !== null);
  const trim = asSpan(autoTrim);
  return {
    ...rest,
    ...(removed.length > 0 ? { autoZoomsRemoved: removed } : {}),
    ...(trim ? { autoTrim: trim } : {}),
  } as Clip;
}

export function migrateProject(raw: unknown): ClipsProject | null {
  const record = migrateVersion(raw);
  if (!record || !Array.isArray(record.highlights)) return record;
  return { ...record, highlights: record.highlights.map(sanitizeHighlightAutoEdit) };
}
