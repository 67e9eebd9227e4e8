import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { weakly } from './weakly.ts';
import { isFiller, overrideKey } from './wordKeys.ts';

type Words = readonly TranscriptWord[];
export type GapPair = readonly [left: number, right: number];

const NOWHERE: readonly number[] = [];

/** Finds where a key stands. Words that start in the same millisecond with the same text share one key. */
class KeyPlaces {
  readonly #first = new Map<string, number>();
  readonly #shared = new Map<string, number[]>();

  constructor(keys: readonly string[]) {
    for (const [i, key] of keys.entries()) {
      const first = this.#first.get(key);
      const shared = this.#shared.get(key);
      if (first === undefined) this.#first.set(key, i);
      else if (shared) shared.push(i);
      else this.#shared.set(key, [first, i]);
    }
  }

  has(key: string): boolean {
    return this.#first.has(key);
  }

  of(key: string): readonly number[] {
    const first = this.#first.get(key);
    return first === undefined ? NOWHERE : (this.#shared.get(key) ?? [first]);
  }
}

/** The silences that can be cut. */
interface Gaps {
  /** The words that silences are measured between. */
  ends: readonly number[];
  /** Neighbours among them, and where a gap key stands in this list. */
  pairs: readonly GapPair[];
  places: KeyPlaces;
}

class TranscriptIndex {
  readonly keys: readonly WordKey[];
  readonly places: KeyPlaces;
  readonly #words: Words;
  #everyGap?: Gaps;
  #fillers?: readonly boolean[];
  #pairedGaps?: Gaps & { changed: string };

  constructor(words: Words) {
    this.#words = words;
    this.keys = words.map(overrideKey);
    this.places = new KeyPlaces(this.keys);
  }

  gaps(fillerWords: boolean, overrides: WordEdits['overrides']): Gaps {
    if (!fillerWords) {
      this.#everyGap ??= this.#measure(() => false);
      return this.#everyGap;
    }
    this.#fillers ??= this.#words.map((word) => isFiller(word.text));
    const fillers = this.#fillers;
    // Nearly no correction turns a word into a filler or back: only those that do cost a new walk.
    const changed = new Set<number>();
    for (const [key, text] of Object.entries(overrides))
      for (const i of this.places.of(key)) if (isFiller(text) !== fillers[i]) changed.add(i);
    const name = [...changed].sort((a, b) => a - b).join();
    if (this.#pairedGaps?.changed !== name)
      this.#pairedGaps = { ...this.#measure((i) => fillers[i] !== changed.has(i)), changed: name };
    return this.#pairedGaps;
  }

  #measure(isTransparent: (i: number) => boolean): Gaps {
    const ends = [...this.keys.keys()].filter((i) => !isTransparent(i));
    const pairs = ends.slice(1).map((right, i): GapPair => [ends[i]!, right]);
    const keys = pairs.map(([left, right]): GapKey => `${this.keys[left]}>${this.keys[right]}`);
    return { ends, pairs, places: new KeyPlaces(keys) };
  }
}

/** The look-up tables of a transcript, built once per list: an edit then costs what it touches, not every word. */
export const transcriptIndex = weakly((words: Words) => new TranscriptIndex(words));

/** Positions of the words that are cut, in order. */
export function cutWordPlaces(words: Words, edits: WordEdits): readonly number[] {
  if (edits.cut.length === 0) return NOWHERE;
  const { places } = transcriptIndex(words);
  return edits.cut.flatMap((key) => places.of(key)).sort((a, b) => a - b);
}

/** The silences that are cut, as the positions of the words around them. */
export function cutGapPlaces(words: Words, edits: WordEdits, fillerWords: boolean): CutGapPlace[] {
  if (!edits.cutGaps?.length) return [];
  const { pairs, places } = transcriptIndex(words).gaps(fillerWords, edits.overrides);
  return edits.cutGaps.flatMap((key) =>
    places.of(key).map((place) => ({ key, left: pairs[place]![0], right: pairs[place]![1] })),
  );
}

export interface CutGapPlace {
  key: GapKey;
  left: number;
  right: number;
}
