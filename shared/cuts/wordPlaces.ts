import { memoizeWeak } from '../general/memoizeWeak.ts';
import { wholeMs } from '../records/time.ts';
import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { firstWhere } from './firstWhere.ts';
import { isFiller, overrideKey } from './wordKeys.ts';

/** Sorted by start. */
type Words = readonly TranscriptWord[];

/** When each word begins and ends, as plain numbers side by side: reading them from the words takes far longer. */
export const wordTimes = memoizeWeak((words: Words) => ({
  starts: new Float64Array(words.map((word) => word.start)),
  ends: new Float64Array(words.map((word) => word.end)),
}));

/** Where a key stands; words that start in the same millisecond with the same text share it. */
export function placesOf(words: Words, key: WordKey): number[] {
  const bar = key.indexOf('|');
  const ms = Number(key.slice(0, bar));
  const text = key.slice(bar + 1);
  const { starts } = wordTimes(words);
  const places: number[] = [];
  let i = firstWhere(starts, (start) => wholeMs(start) >= ms);
  for (; i < words.length && wholeMs(starts[i]!) === ms; i++) if (words[i]!.text === text) places.push(i);
  return places;
}

/** Cache of the last lookup: its keys, their word positions, and the number of positions after each key. */
const lookedUp = memoizeWeak((_: Words) => ({
  keys: [] as readonly WordKey[],
  places: [] as number[],
  found: [] as number[],
}));

/** Positions of the words that are cut, in order. */
export function cutWordPlaces(words: Words, { cut }: WordEdits): Int32Array {
  // Cutting appends: only what is new in the list is looked up.
  const last = lookedUp(words);
  let known = 0;
  while (known < last.keys.length && cut[known] === last.keys[known]) known++;
  const found = last.found.slice(0, known);
  const places = last.places.slice(0, found.at(-1) ?? 0);
  for (let i = known; i < cut.length; i++) found.push(places.push(...placesOf(words, cut[i]!)));
  Object.assign(last, { keys: cut, places, found });
  return new Int32Array(places).sort();
}

const everyPlace = memoizeWeak((words: Words): readonly number[] => [...words.keys()]);
const fillersIn = memoizeWeak((words: Words) => ({
  isFillerAt: words.map((word) => isFiller(word.text)),
  corrected: '',
  ends: null as readonly number[] | null,
}));

/** The words that silences are measured between: all of them, or with filler pairing all but the fillers. */
export function silenceEnds(
  words: Words,
  fillerWords: boolean,
  overrides: WordEdits['overrides'],
): readonly number[] {
  if (!fillerWords) return everyPlace(words);
  const found = fillersIn(words);
  // Recomputed only when a correction turns a word into a filler or back, which is rare.
  const changed = new Set<number>();
  for (const [key, text] of Object.entries(overrides))
    for (const i of placesOf(words, key)) if (isFiller(text) !== found.isFillerAt[i]) changed.add(i);
  const corrected = [...changed].sort((a, b) => a - b).join();
  if (!found.ends || found.corrected !== corrected) {
    found.ends = everyPlace(words).filter((i) => found.isFillerAt[i] === changed.has(i));
    found.corrected = corrected;
  }
  return found.ends;
}

/** Every way to read a gap key as two word keys: a word's text may hold ">" itself. */
export function* gapHalves(key: GapKey): Generator<[left: WordKey, right: WordKey]> {
  for (let at = key.indexOf('>'); at >= 0; at = key.indexOf('>', at + 1))
    yield [key.slice(0, at), key.slice(at + 1)];
}

interface CutGapPlace {
  key: GapKey;
  left: number;
  right: number;
}

function placesOfGap(words: Words, ends: readonly number[], key: GapKey): CutGapPlace[] {
  const found: CutGapPlace[] = [];
  for (const [leftKey, rightKey] of gapHalves(key))
    for (const left of placesOf(words, leftKey)) {
      const link = firstWhere(ends, (end) => end >= left);
      const right = ends[link + 1];
      if (ends[link] === left && right !== undefined && overrideKey(words[right]!) === rightKey)
        found.push({ key, left, right });
    }
  return found;
}

/** Each gap key is looked up once: reading thousands of them again would take longer than the rest of an edit. */
const gapsLookedUp = memoizeWeak((_ends: readonly number[]) => new Map<GapKey, CutGapPlace[]>());

/** The silences that are cut, as the positions of the words around them. */
export function cutGapPlaces(words: Words, edits: WordEdits, fillerWords: boolean): CutGapPlace[] {
  const found: CutGapPlace[] = [];
  if (!edits.cutGaps?.length) return found;
  const ends = silenceEnds(words, fillerWords, edits.overrides);
  const known = gapsLookedUp(ends);
  for (const key of edits.cutGaps) {
    if (!known.has(key)) known.set(key, placesOfGap(words, ends, key));
    for (const place of known.get(key)!) found.push(place);
  }
  return found;
}
