import type { GapKey, TranscriptWord, WordEdits, WordKey } from '../records/words.ts';
import { firstWhere } from './firstWhere.ts';
import { weakly } from './weakly.ts';
import { isFiller, overrideKey } from './wordKeys.ts';

type Words = readonly TranscriptWord[];
export type GapPair = readonly [left: number, right: number];

/** Finds where keys stand. Words that start in the same millisecond with the same text share one key. */
class KeyPlaces {
  readonly #first = new Map<string, number>();
  readonly #shared = new Map<string, number[]>();
  #last: { keys: readonly string[]; places: Int32Array } = { keys: [], places: new Int32Array() };

  constructor(keys: readonly string[]) {
    for (let i = 0; i < keys.length; i++) {
      const key = keys[i]!;
      const first = this.#first.get(key);
      if (first === undefined) this.#first.set(key, i);
      else this.#shared.set(key, [...(this.#shared.get(key) ?? [first]), i]);
    }
  }

  has(key: string): boolean {
    return this.#first.has(key);
  }

  of(key: string): readonly number[] {
    const first = this.#first.get(key);
    return first === undefined ? [] : (this.#shared.get(key) ?? [first]);
  }

  /** Where the keys of a list stand, in order. A list that grew out of the last one costs only its new keys. */
  ofAll(keys: readonly string[]): Int32Array {
    const last = this.#last;
    const places = new Int32Array(keys.length);
    let known = 0;
    while (known < last.keys.length && keys[known] === last.keys[known]) known++;
    places.set(last.places.subarray(0, known));
    for (let i = known; i < keys.length; i++) places[i] = this.#first.get(keys[i]!) ?? -1;
    this.#last = { keys, places };

    const asked = this.#shared.size > 0 ? new Set(keys) : null;
    const others = [...this.#shared].flatMap(([key, all]) => (asked?.has(key) ? all.slice(1) : []));
    const sorted = (others.length > 0 ? Int32Array.from([...places, ...others]) : places).toSorted();
    return sorted.subarray(firstWhere(sorted, (place) => place >= 0));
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

/** When each word begins and ends. */
export interface WordTimes {
  starts: Float64Array;
  ends: Float64Array;
}

class TranscriptIndex implements WordTimes {
  readonly keys: readonly WordKey[];
  readonly places: KeyPlaces;
  // Plain numbers side by side: reading them from the words themselves takes most of an edit's time.
  readonly starts: Float64Array;
  readonly ends: Float64Array;
  readonly #words: Words;
  #everyGap?: Gaps;
  #fillers?: readonly boolean[];
  #pairedGaps?: Gaps & { changed: string };

  constructor(words: Words) {
    this.#words = words;
    this.keys = words.map(overrideKey);
    this.places = new KeyPlaces(this.keys);
    this.starts = Float64Array.from(words, (word) => word.start);
    this.ends = Float64Array.from(words, (word) => word.end);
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
export const cutWordPlaces = (words: Words, edits: WordEdits): Int32Array =>
  transcriptIndex(words).places.ofAll(edits.cut);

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
