/*
 * Reads the people and speaker edits of a stored street record, keeping what is well formed and
 * dropping the rest without an error. Each list goes through one helper that reads an entry and
 * keeps the first valid one for its key. The results are built from named fields, so unknown ones
 * don't survive.
 */
import { ADDED_TRACK_BASE } from '../../../shared/framing/tracks.ts';
import { isNum, isRec, isStr, isText } from '../../../shared/general/typeGuards.ts';
import type {
  AddedPerson,
  ForcedTurn,
  SpeakerEdits,
  StreetPerson,
} from '../../../shared/records/streetProject.ts';
import { EMPTY_SPEAKER_EDITS } from '../../../shared/street/emptySpeakerEdits.ts';
import { isAddedClick } from '../../../shared/street/follow.ts';
import { normaliseCleared, normaliseIndexMap } from '../../../shared/street/recordFields.ts';

const isWholeFrom = (value: unknown, least: number): value is number =>
  Number.isInteger(value) && (value as number) >= least;

/** The entries that `read` accepts, the first of each key. */
function firstOfEach<T>(
  list: unknown,
  key: keyof T,
  read: (entry: Record<string, unknown>) => T | null,
): T[] {
  // A key is claimed only by an entry that was accepted: a broken turn with id t doesn't keep a
  // later valid one with the same id out.
  const kept = new Map<unknown, T>();
  for (const entry of Array.isArray(list) ? list : []) {
    const value = isRec(entry) ? read(entry) : null;
    if (value && !kept.has(value[key])) kept.set(value[key], value);
  }
  return [...kept.values()];
}

/**
 * Only the id is required. A blank name becomes Person, and a colour that isn't a whole number
 * from 0 up becomes 0.
 */
export const normalisePeople = (list: unknown): StreetPerson[] =>
  firstOfEach<StreetPerson>(list, 'id', ({ id, name, color }) =>
    isText(id)
      ? { id, name: (isStr(name) && name.trim()) || 'Person', color: isWholeFrom(color, 0) ? color : 0 }
      : null,
  );

/**
 * A null person is a valid value, but a missing one drops the turn, as does an end that isn't
 * after the start.
 */
const normaliseForced = (list: unknown): ForcedTurn[] =>
  firstOfEach<ForcedTurn>(list, 'id', ({ id, start, end, person }) =>
    isText(id) && isNum(start) && isNum(end) && end > start && (person === null || isText(person))
      ? { id, start, end, person }
      : null,
  );

const normaliseAdded = (list: unknown): AddedPerson[] =>
  firstOfEach<AddedPerson>(list, 'track', ({ track, clicks }) => {
    // Bad clicks are dropped one by one; the added person goes only when none is left.
    const valid = Array.isArray(clicks) ? clicks.filter(isAddedClick) : [];
    return isWholeFrom(track, ADDED_TRACK_BASE) && valid.length > 0
      ? { track, clicks: valid.map(({ t, x, y, w, h }) => ({ t, x, y, w, h })) }
      : null;
  });

export function normaliseSpeakerEdits(raw: unknown): SpeakerEdits {
  // This is a shared value and not a copy, so treat it as read-only.
  if (!isRec(raw)) return EMPTY_SPEAKER_EDITS;
  const cleared = normaliseCleared(raw.cleared);
  // With kept tracks 1000 and 1003, a stored next number of 900 is raised to 1004, while 2000
  // stays.
  const added = normaliseAdded(raw.added);
  // A track number that is given twice would merge two people.
  const addedNext = added.reduce(
    (next, { track }) => Math.max(next, track + 1),
    isWholeFrom(raw.addedNext, ADDED_TRACK_BASE) ? raw.addedNext : 0,
  );
  return {
    map: normaliseIndexMap(raw.map),
    forced: normaliseForced(raw.forced),
    faces: normaliseIndexMap(raw.faces),
    ...(raw.facesSeeded === true && { facesSeeded: true }),
    ...(cleared.length > 0 && { cleared }),
    ...(added.length > 0 && { added }),
    ...(addedNext > 0 && { addedNext }),
  };
}
