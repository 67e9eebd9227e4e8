import { isRec, isStr } from '../general/typeGuards.ts';
import type { FaceScan } from '../records/people.ts';
import type { WhoTalks } from '../records/streetProject.ts';
import { parseSavedFaceScan } from './faceScan.ts';
import { SPEAKER_HINT_MAX } from './streetLimits.ts';

/** Voice labels and face tracks are numbers; as keys of a record they are digits. */
const isIndexKey = (value: unknown): value is string => isStr(value) && /^\d+$/.test(value);

/** Keeps the valid entries of a loaded map from voice labels or face tracks to person ids. */
export const normaliseIndexMap = (value: unknown): Record<string, string> =>
  Object.fromEntries(
    Object.entries(isRec(value) ? value : {}).filter(
      (entry): entry is [string, string] => isIndexKey(entry[0]) && isStr(entry[1]) && entry[1] !== '',
    ),
  );

export const normaliseCleared = (value: unknown): string[] => [
  ...new Set(Array.isArray(value) ? value.filter(isIndexKey) : []),
];

/** The saved face scans by content hash that can still be read; null when there are none. */
export function normaliseScans(value: unknown): Record<string, FaceScan> | null {
  const scans = Object.entries(isRec(value) ? value : {}).flatMap(([hash, saved]) => {
    const scan = parseSavedFaceScan(saved);
    return scan ? [[hash, scan] as const] : [];
  });
  return scans.length > 0 ? Object.fromEntries(scans) : null;
}

export const isSpeakerHint = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 1 && (value as number) <= SPEAKER_HINT_MAX;

export const isWhoTalks = (value: unknown): value is WhoTalks => value === 'manual' || value === 'auto';
