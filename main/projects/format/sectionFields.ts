import { absentOr, isNum, isRec, isStr } from '../../../shared/general/typeGuards.ts';
import { without } from '../../../shared/general/without.ts';
import { PROJECT_TITLE_MAX } from '../../../shared/records/projectFile.ts';
import { isSpan } from '../../../shared/records/time.ts';

export type Fields = Record<string, unknown>;

/** Checks and cleans the section of one mode, given the ids of the media table; null refuses the file. */
export type SectionCheck = (section: Fields, mediaIds: ReadonlySet<string>) => object | null;

export const namesMedia = (value: unknown, mediaIds: ReadonlySet<string>): value is Fields =>
  isRec(value) && isStr(value.mediaId) && mediaIds.has(value.mediaId);

/** A list of timed words whose text stands under this key. */
export const isWordList = (value: unknown, textKey: 'word' | 'text'): boolean =>
  Array.isArray(value) &&
  value.every(
    (word) =>
      isSpan(word) &&
      isStr(word[textKey]) &&
      absentOr(word.speaker, isNum) &&
      absentOr(word.speakerConf, isNum),
  );

/** Videos are named by the media table alone: a path beside the id could lead the page or an export elsewhere. */
export const withoutPaths = (record: Fields): Fields => without(record, ['path', 'proxyPath', 'outputPath']);

export const capTitle = (text: string): string => text.slice(0, PROJECT_TITLE_MAX);

export const withCappedText = <T extends { text?: unknown }>(title: T): T =>
  isStr(title.text) ? { ...title, text: capTitle(title.text) } : title;

export const isHashText = (value: unknown): boolean => isStr(value) && /^[0-9a-f]{64}$/i.test(value);
