import { memoizeWeak } from '../general/memoizeWeak.ts';
import { secondsBetween } from '../records/time.ts';
import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { gapKey, type KeyedWord, overrideKey } from './wordKeys.ts';
import { cutGapPlaces, placesOf, silenceEnds } from './wordPlaces.ts';

type Words = readonly TranscriptWord[];
type Keys = readonly string[];

const NO_KEYS: ReadonlySet<string> = new Set();
const gathered = memoizeWeak((keys: Keys): ReadonlySet<string> => new Set(keys));

/** The members of a key list, gathered once per list. */
export const keySet = (keys: Keys | undefined): ReadonlySet<string> =>
  keys?.length ? gathered(keys) : NO_KEYS;

/** The list without these keys; the same list when it holds none of them. */
export function without<K extends string>(keys: readonly K[], gone: ReadonlySet<string>): readonly K[] {
  const kept = keys.filter((key) => !gone.has(key));
  return kept.length === keys.length ? keys : kept;
}

export const isCut = (edits: WordEdits, word: KeyedWord): boolean =>
  edits.cut.length > 0 && keySet(edits.cut).has(overrideKey(word));

/** Whether the captions leave the word out, played or not. */
export function isHidden(edits: WordEdits, word: KeyedWord): boolean {
  if (edits.hidden.length + edits.cut.length === 0) return false;
  const key = overrideKey(word);
  return keySet(edits.hidden).has(key) || keySet(edits.cut).has(key);
}

export const isGapCut = (edits: WordEdits, prev: KeyedWord, next: KeyedWord): boolean =>
  keySet(edits.cutGaps).has(gapKey(prev, next));

export const hasEdits = (edits: WordEdits): boolean =>
  edits.cut.length > 0 ||
  edits.hidden.length > 0 ||
  keySet(edits.cutGaps).size > 0 ||
  Object.keys(edits.overrides).length > 0;

/** The neighbours whose silence can be cut; with filler pairing a filler lies inside the silence around it. */
export const gapPairs = (
  words: Words,
  fillerWords: boolean,
  overrides: WordEdits['overrides'],
): [left: number, right: number][] => {
  const ends = silenceEnds(words, fillerWords, overrides);
  return ends.slice(1).map((right, i) => [ends[i]!, right]);
};

/** Puts words on one of the two lists, or takes them off it; they leave the other one in any case. */
function strike(
  edits: WordEdits,
  list: 'cut' | 'hidden',
  words: readonly KeyedWord[],
  on: boolean,
): WordEdits {
  const other = list === 'cut' ? 'hidden' : 'cut';
  const given = new Set<WordKey>(words.map(overrideKey));
  const rest = without(edits[list], given);
  const struck = on ? [...rest, ...given] : rest;
  const freed = without(edits[other], given);
  // Keys are unique, so a list of the same length means that nothing was added.
  if (struck.length === edits[list].length && freed === edits[other]) return edits;
  return { ...edits, [list]: struck, [other]: freed };
}

export const setCut = (edits: WordEdits, words: readonly KeyedWord[], on: boolean): WordEdits =>
  strike(edits, 'cut', words, on);

export const setHidden = (edits: WordEdits, words: readonly KeyedWord[], on: boolean): WordEdits =>
  strike(edits, 'hidden', words, on);

export function setGapCut(edits: WordEdits, prev: KeyedWord, next: KeyedWord, on: boolean): WordEdits {
  const key = gapKey(prev, next);
  if (keySet(edits.cutGaps).has(key) === on) return edits;
  const rest = (edits.cutGaps ?? []).filter((cut) => cut !== key);
  return { ...edits, cutGaps: on ? [...rest, key] : rest };
}

/** Cuts every silence longer than `minSec`. */
export function cutAllGaps(edits: WordEdits, words: Words, minSec: number, fillerWords = false): WordEdits {
  const cut = new Set(edits.cutGaps);
  const before = cut.size;
  for (const [l, r] of gapPairs(words, fillerWords, edits.overrides)) {
    const left = words[l]!;
    const right = words[r]!;
    if (secondsBetween(left.end, right.start) > minSec) cut.add(gapKey(left, right));
  }
  return cut.size === before ? edits : { ...edits, cutGaps: [...cut] };
}

/** Brings words back, and with those that were cut the silences beside them, as far as `all` tells them. */
export function restore(
  edits: WordEdits,
  words: readonly KeyedWord[],
  all: Words = [],
  fillerWords = false,
): WordEdits {
  const given = new Set<WordKey>(words.map(overrideKey));
  const hidden = without(edits.hidden, given);
  const cut = without(edits.cut, given);
  const cutGaps = cut === edits.cut ? edits.cutGaps : withoutGapsAround(edits, given, all, fillerWords);
  if (hidden === edits.hidden && cut === edits.cut && cutGaps === edits.cutGaps) return edits;
  return { ...edits, hidden, cut, cutGaps };
}

function withoutGapsAround(edits: WordEdits, given: Set<WordKey>, all: Words, fillerWords: boolean) {
  const wasCut = keySet(edits.cut);
  const back = new Set([...given].filter((key) => wasCut.has(key)).flatMap((key) => placesOf(all, key)));
  const gone = new Set<GapKey>();
  for (const paired of fillerWords ? [false, true] : [false])
    for (const { key, left, right } of cutGapPlaces(all, edits, paired))
      for (let i = left; i <= right; i++) if (back.has(i)) gone.add(key);
  return without(edits.cutGaps ?? [], gone);
}

/** The words that play and are captioned; the same list when that is all of them. */
export function keptWords<W extends KeyedWord>(words: readonly W[], edits: WordEdits): readonly W[] {
  if (edits.hidden.length + edits.cut.length === 0) return words;
  const kept = words.filter((word) => !isHidden(edits, word));
  return kept.length === words.length ? words : kept;
}
