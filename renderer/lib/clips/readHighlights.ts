import { CLIP_TITLE_MAX } from '../../../shared/clips/clipsLimits.ts';
import { sanitizeZooms } from '../../../shared/framing/sanitizeZooms.ts';
import { isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { isOneOf } from '../../../shared/looks/lookKeys.ts';
import { HIGHLIGHT_STATUSES, type Highlight } from '../../../shared/records/clipsProject.ts';
import type { Span } from '../../../shared/records/time.ts';

type Fields = Record<string, unknown>;

const spansOf = (raw: unknown): (Fields & Span)[] =>
  (Array.isArray(raw) ? raw : []).filter(
    (entry) => isRec(entry) && isNum(entry.start) && isNum(entry.end) && entry.start < entry.end,
  );

const numberOf = (value: unknown): number | null => (isNum(value) ? value : null);

/** A project file with a longer title can't be saved. Half an emoji at the cut is dropped. */
export const limitTitle = (title: string): string =>
  title.length > CLIP_TITLE_MAX ? title.slice(0, CLIP_TITLE_MAX).replace(/[\ud800-\udbff]$/, '') : title;

const described = (entry: Fields) => ({
  score: numberOf(entry.score),
  reason: isStr(entry.reason) ? entry.reason : '',
  title: isStr(entry.title) ? limitTitle(entry.title) : '',
  startLine: numberOf(entry.startLine),
  endLine: numberOf(entry.endLine),
});

/** What an analysis found, named after its run. */
export const foundHighlights = (raw: unknown, runSeq: number): Highlight[] =>
  spansOf(raw).map((entry, i) => ({
    id: `h${runSeq}-${i + 1}`,
    start: entry.start,
    end: entry.end,
    aiStart: entry.start,
    aiEnd: entry.end,
    ...described(entry),
    status: 'pending',
    userEdited: false,
  }));

/** The highlights of a saved record; one without an id or without bounds is left out. */
export const savedHighlights = (raw: unknown): Highlight[] =>
  spansOf(raw)
    .filter((entry): entry is typeof entry & { id: string } => isStr(entry.id))
    .map((entry) => ({
      ...entry,
      aiStart: numberOf(entry.aiStart),
      aiEnd: numberOf(entry.aiEnd),
      ...described(entry),
      status: isOneOf(entry.status, HIGHLIGHT_STATUSES) ? entry.status : 'pending',
      userEdited: entry.userEdited === true,
      ...('zooms' in entry && { zooms: sanitizeZooms(entry.zooms) }),
    }));
