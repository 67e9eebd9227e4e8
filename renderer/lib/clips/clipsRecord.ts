import { CLIPS_PROJECT_VERSION, NICHE_MAX } from '../../../shared/clips/clipsLimits.ts';
import { parseNiche } from '../../../shared/clips/parseNiche.ts';
import { parseParts } from '../../../shared/clips/parseParts.ts';
import { isLayoutDocShape } from '../../../shared/framing/isLayoutDocShape.ts';
import { omitUndefined } from '../../../shared/general/omitUndefined.ts';
import { isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import type { ClipsProject, Highlight, Niche } from '../../../shared/records/clipsProject.ts';
import type { LayoutDoc } from '../../../shared/records/framing.ts';
import type { TranscriptWord, WordEdits } from '../../../shared/records/words.ts';
import { sanitizeWords } from '../words/sanitizeWords.ts';
import { savedHighlights } from './readHighlights.ts';

/** What the Clips store holds of a recording's saved record. */
export interface SavedFields {
  words: readonly TranscriptWord[];
  wordEdits: WordEdits;
  highlights: readonly Highlight[];
  /** The framing documents that the record brought, by highlight id. */
  savedLayouts: Readonly<Record<string, LayoutDoc>>;
  /** How many analyses were merged; each names its highlights after its number. */
  runSeq: number;
  createdAt: string | null;
  /** The transcript came with another account's project: the first export here pays for it. */
  transcriptUnpaid: boolean;
  /** The words are only the beginning that a search told on the way. */
  transcriptBegun: boolean;
  speakerParts: number[] | null;
  /** What the user asks the analysis to look for. */
  niche: string;
  detectedNiche: Niche | null;
}

const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(isStr) : []);

const entriesOf = <T>(value: unknown, isGood: (entry: unknown) => entry is T): Record<string, T> =>
  Object.fromEntries(Object.entries(isRec(value) ? value : {}).filter(([, entry]) => isGood(entry))) as never;

/** The host only brings a record up to date: each field is checked here. */
export const readClipsRecord = (record: Partial<ClipsProject>): SavedFields => ({
  words: sanitizeWords(record.words, 'clips:loadProject'),
  wordEdits: {
    overrides: entriesOf(record.wordOverrides, isStr),
    hidden: textsOf(record.hiddenWords),
    cut: textsOf(record.cutWords),
    cutGaps: textsOf(record.cutGaps),
    cutEdges: entriesOf(record.cutEdges, isNum),
    autoCut: textsOf(record.autoCutWords),
    autoCutGaps: textsOf(record.autoCutGaps),
  } satisfies Required<WordEdits>,
  highlights: savedHighlights(record.highlights),
  savedLayouts: entriesOf(record.layouts, isLayoutDocShape),
  runSeq: isNum(record.runSeq) ? record.runSeq : 0,
  createdAt: isStr(record.createdAt) ? record.createdAt : null,
  transcriptUnpaid: record.transcriptUnpaid === true,
  transcriptBegun: record.transcriptBegun === true,
  speakerParts: parseParts(record.speakerParts),
  niche: isStr(record.niche) ? record.niche.slice(0, NICHE_MAX) : '',
  detectedNiche: parseNiche(record.detectedNiche),
});

export const nicheText = (typed: string): string => typed.trim().slice(0, NICHE_MAX);

type Kept = Required<Pick<ClipsProject, 'source' | 'proxyPath' | 'layouts' | 'framing'>>;

/** Lists are shared with the store, not copied: the comparison with the last save goes by identity first. */
export function buildClipsRecord(fields: SavedFields, kept: Kept, now: string): ClipsProject {
  const { wordEdits: edits, speakerParts } = fields;
  return omitUndefined<Omit<ClipsProject, 'framingVersion'>>({
    version: CLIPS_PROJECT_VERSION,
    source: kept.source,
    proxyPath: kept.proxyPath,
    words: fields.words as TranscriptWord[],
    wordOverrides: edits.overrides,
    hiddenWords: edits.hidden as string[],
    cutWords: edits.cut as string[],
    cutGaps: edits.cutGaps as string[],
    autoCutWords: (edits.autoCut ?? []) as string[],
    autoCutGaps: (edits.autoCutGaps ?? []) as string[],
    cutEdges: edits.cutEdges ?? {},
    highlights: fields.highlights as Highlight[],
    layouts: kept.layouts,
    framing: Object.keys(kept.framing).length > 0 ? kept.framing : undefined,
    transcriptUnpaid: fields.transcriptUnpaid || undefined,
    transcriptBegun: fields.transcriptBegun || undefined,
    speakerParts: speakerParts?.length ? speakerParts : undefined,
    niche: nicheText(fields.niche) || undefined,
    detectedNiche: fields.detectedNiche ?? undefined,
    runSeq: fields.runSeq,
    createdAt: fields.createdAt ?? now,
    updatedAt: now,
  });
}
